import { type CSSProperties, memo, useEffect, useState } from "react";
import { useShowThreads } from "@/lib/layout/show-threads";
import { mascotGradient } from "@/mascot/colors";
import { useDispatch } from "@/store";
import { BotActivityRows } from "../attention/bot-activity-rows";
import type { Density } from "../density";
import { OnceNear } from "../rows/once-near";
import { isBotNamed } from "../search";
import { useSidebar } from "../sidebar-context";
import { BotThreadTree } from "../threads/bot-thread-tree";
import { useDerived } from "../use-derived";
import { BotLine } from "./bot-line";
import { botRowFacts } from "./bot-row-facts";
import { BotTile } from "./bot-tile";

export interface BotRowProps {
  readonly botId: string;
  readonly density: Density;
  /** In lower case; empty when nothing is looked for. */
  readonly query: string;
}

/** Of several hundred rows, only those in sight cost anything to lay out and paint. */
const OUT_OF_SIGHT = "[contain-intrinsic-block-size:auto_3.125rem] [content-visibility:auto]";

/** A bot, and below it its threads, or only those that something goes on in. */
export const BotRow = memo(function BotRow({ botId, density, query }: BotRowProps) {
  const dispatch = useDispatch();
  const { showChat, unfoldedBots } = useSidebar();
  const showsThreads = useShowThreads() && density !== "icons";
  const facts = useDerived((state) => botRowFacts(state, botId, query));
  // At first, the bot that the app opens with shows its threads.
  const [isUnfolded, setUnfolded] = useState(() => unfoldedBots.get(botId) ?? facts?.isSelected === true);
  useEffect(() => {
    unfoldedBots.set(botId, isUnfolded);
  }, [unfoldedBots, botId, isUnfolded]);
  /** A search unfolds the bots whose threads it finds, unless the person says otherwise; it leaves no trace. */
  const [isUnfoldedInSearch, setUnfoldedInSearch] = useState<boolean>();
  if (isUnfoldedInSearch !== undefined && !query) setUnfoldedInSearch(undefined);

  const revealed = facts?.revealed;
  useEffect(() => {
    if (revealed !== undefined) setUnfolded(true);
  }, [revealed]);

  if (!facts) return null;
  const { bot, title, isSelected } = facts;
  const isOpen = showsThreads && (query ? (isUnfoldedInSearch ?? facts.isFoundWithin) : isUnfolded);
  const [, colour] = mascotGradient(bot.color);
  const style: CSSProperties & Record<"--bot" | "--line", string> = {
    "--bot": colour,
    "--line": `color-mix(in oklab, ${colour} 48%, transparent)`,
  };
  function choose() {
    dispatch({ type: "select", id: botId });
    showChat();
  }
  return (
    <li data-bot-row={botId} style={style} className={OUT_OF_SIGHT}>
      {density === "icons" ? (
        <BotTile facts={facts} onChoose={choose} />
      ) : (
        <BotLine
          facts={facts}
          isCompact={density === "compact"}
          hasThreads={showsThreads}
          isOpen={isOpen}
          onToggle={() => (query ? setUnfoldedInSearch : setUnfolded)(!isOpen)}
          onUnfold={() => setUnfolded(true)}
          onChoose={choose}
        />
      )}
      {isOpen ? (
        // One letter finds threads of nearly every bot.
        <OnceNear waits={query !== ""}>
          <BotThreadTree
            botId={botId}
            isSelected={isSelected}
            isCompact={density === "compact"}
            query={isBotNamed({ name: bot.name, title }, query) ? "" : query}
          />
        </OnceNear>
      ) : (
        <BotActivityRows botId={botId} density={density} />
      )}
    </li>
  );
});
