import { reasonOf } from "@shared/errors/reason";
import { Play, Share } from "lucide-react";
import { selectLiveView } from "@/lib/computer/panel-view";
import { translate } from "@/lib/language/translate";
import { shownMessages } from "@/lib/threads/shown-messages";
import { formatDuration } from "@/lib/time/duration";
import { formatCostUsd } from "@/lib/usage/usage";
import { type AppState, useAppStore, useStore } from "@/store";
import { Chip, Tooltip } from "@/ui";
import { useChatThread } from "../chat-thread";
import { summarizeRun } from "./run-stats";

/**
 * The time, steps, model and cost of the run that ended with this reply. Hidden while a turn runs or waits for the
 * user.
 */
export function RunFooter({ replyId }: { readonly replyId: string }) {
  const { botId, isPhone } = useChatThread();
  const store = useStore();
  const findBot = ({ bots }: AppState) => bots.find(({ id }) => id === botId);
  const run = useAppStore((state) => summarizeRun(findBot(state), replyId));
  if (!run) return null;

  function openLiveDesktop() {
    selectLiveView(botId);
    store.dispatch({ type: "toggleComputer", open: true });
  }
  async function shareReplay() {
    const bot = findBot(store.state());
    try {
      const { downloadRunReplay } = await import("./run-replay");
      if (bot) await downloadRunReplay(bot.name, shownMessages(bot), replyId);
    } catch (error) {
      store.dispatch({ type: "error", message: reasonOf(error) });
    }
  }
  const { ms, steps, model, cost } = run;
  return (
    // `select-none` keeps this footer out of the copied text when the user selects past the end of the reply.
    <div data-run-footer className="flex select-none flex-wrap items-center gap-x-0.5 pt-1 text-ink-secondary text-sm">
      <p className="mr-3">
        {translate("runFooter.worked", { time: formatDuration(ms) })}
        {` · ${steps === 1 ? translate("runFooter.stepOne") : translate("runFooter.stepMany", { count: steps })}`}
        {model && <Fact text={model} />}
        {cost > 0 && <Fact text={formatCostUsd(cost)} />}
      </p>
      <span className="-ml-1.5 flex gap-x-0.5">
        {/* The phone has no live desktop. */}
        {!isPhone && (
          <Tooltip text={translate("runFooter.replayHint")}>
            <Chip icon={<Play className="size-3.5" />} onClick={openLiveDesktop}>
              {translate("runFooter.replay")}
            </Chip>
          </Tooltip>
        )}
        <Tooltip text={translate("runFooter.shareHint")}>
          <Chip
            icon={<Share className="size-3.5" />}
            aria-description={translate("runFooter.shareHint")}
            onClick={shareReplay}
          >
            {translate("runFooter.share")}
          </Chip>
        </Tooltip>
      </span>
    </div>
  );
}

function Fact({ text }: { readonly text: string }) {
  return (
    <>
      {" · "}
      <span className="fact">{text}</span>
    </>
  );
}
