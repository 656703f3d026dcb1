import { type CSSProperties, useEffect, useState } from "react";
import { memo } from "@/lib/language/use-language";
import { useShowThreads } from "@/lib/layout/show-threads";
import { mascotGradient } from "@/mascot/colors";
import { useDispatch } from "@/store";
import { useDerived } from "@/store/use-derived";
import { classNames } from "@/ui/class-names";
import { BotActivityRows } from "../attention/bot-activity-rows";
import type { Density } from "../density";
import { LazyMount } from "../rows/lazy-mount";
import { matchesBotName } from "../search";
import { useSidebar } from "../sidebar-context";
import { BotThreadTree } from "../threads/bot-thread-tree";
import { BotLine } from "./bot-line";
import { botRowData } from "./bot-row-data";
import { BotTile } from "./bot-tile";

export interface BotRowProps {
  readonly botId: string;
  readonly density: Density;
  /** The lower-cased search query; empty when not searching. */
  readonly query: string;
}

/** Skips layout and paint for off-screen rows; the list can have hundreds. */
const SKIP_OFFSCREEN = "[contain-intrinsic-block-size:auto_3.125rem] [content-visibility:auto]";

/** A bot's list item, followed by its thread tree when expanded, or by its active threads when collapsed. */
export const BotRow = memo(function BotRow({ botId, density, query }: BotRowProps) {
  const dispatch = useDispatch();
  const { unfoldedBots } = useSidebar();
  const showsThreads = useShowThreads() && density !== "icons";
  const row = useDerived((state) => botRowData(state, botId, query));
  // Initially only the selected bot is expanded.
  const [isUnfolded, setUnfolded] = useState(() => unfoldedBots.get(botId) ?? row?.isSelected === true);
  useEffect(() => {
    unfoldedBots.set(botId, isUnfolded);
  }, [unfoldedBots, botId, isUnfolded]);
  /**
   * Whether the user has expanded or collapsed this bot during a search. Until the search ends, this overrides the
   * automatic expansion of matching bots.
   */
  const [isUnfoldedInSearch, setUnfoldedInSearch] = useState<boolean>();
  if (isUnfoldedInSearch !== undefined && !query) setUnfoldedInSearch(undefined);

  const revealed = row?.revealed;
  useEffect(() => {
    if (revealed !== undefined) setUnfolded(true);
  }, [revealed]);

  if (!row) return null;
  const { bot, title, isSelected } = row;
  const isOpen = showsThreads && (query ? (isUnfoldedInSearch ?? row.isFoundWithin) : isUnfolded);
  const [, colour] = mascotGradient(bot.color);
  const style: CSSProperties & Record<"--bot" | "--line", string> = {
    "--bot": colour,
    "--line": `color-mix(in oklab, ${colour} 48%, transparent)`,
  };
  const selectBot = () => dispatch({ type: "select", id: botId });
  return (
    // Set the width: an off-screen row would keep that of the wide sidebar, and push all icons out of view.
    <li data-bot-row={botId} style={style} className={classNames(SKIP_OFFSCREEN, density === "icons" && "w-15")}>
      {density === "icons" ? (
        <BotTile row={row} onChoose={selectBot} />
      ) : (
        <BotLine
          row={row}
          isCompact={density === "compact"}
          hasThreads={showsThreads}
          isOpen={isOpen}
          onToggle={() => (query ? setUnfoldedInSearch : setUnfolded)(!isOpen)}
          onUnfold={() => {
            setUnfolded(true);
            if (query) setUnfoldedInSearch(true);
          }}
          onChoose={selectBot}
        />
      )}
      {isOpen ? (
        // A one-letter search expands nearly every bot, so mount their trees lazily.
        <LazyMount isLazy={query !== ""}>
          <BotThreadTree
            botId={botId}
            isSelected={isSelected}
            isCompact={density === "compact"}
            query={matchesBotName({ name: bot.name, title }, query) ? "" : query}
          />
        </LazyMount>
      ) : (
        <BotActivityRows botId={botId} density={density} hasThreadTree={showsThreads} />
      )}
    </li>
  );
});
