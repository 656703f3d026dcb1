import "./portal.css";
import { isDeepEqual } from "@shared/values/deep-equal";
import { shownApprovals } from "@/lib/approvals/approval-request";
import { latestTurnReply, startsTurn } from "@/lib/conversation/turn-reply";
import { memo } from "@/lib/language/use-language";
import type { Bot } from "@/lib/records/bot";
import { activeBranch } from "@/lib/threads/active-branch";
import { isThreadWaiting } from "@/lib/threads/thread-state";
import { botExpression } from "@/mascot/bot-expression";
import { isStep } from "./activity/timeline";
import { DesktopView, type DesktopViewProps } from "./desktop/desktop-view";
import type { PortalThread } from "./desktop/use-desktop";

/** Memoised, because most changes of the bot's record, such as a streaming reply, do not affect the desktop. */
const MemoizedDesktop = memo(DesktopView, isSameView);

interface LivePortalProps extends Partial<Omit<DesktopViewProps, "thread">> {
  /** The bot with its current thread's fields applied (see `taskView`). */
  readonly bot: Bot;
}

/** The Live tab: the steps of the bot's current turn as windows on a desktop. Key it by bot. */
export function LivePortal({ bot, fullscreen = false, owner }: LivePortalProps) {
  return <MemoizedDesktop thread={portalThread(bot)} fullscreen={fullscreen} owner={owner} />;
}

function portalThread(bot: Bot): PortalThread {
  const { id, threadId, name, color, mascotBody, mascotProp, avatarUrl, avatarCrop } = bot;
  const isWaiting = isThreadWaiting(bot);
  // A turn that waits for the user is not marked as busy, but it has not ended either.
  const busy = bot.busy || isWaiting;
  const messages = activeBranch(bot);
  const turn = messages.slice(messages.findLastIndex(startsTurn) + 1);
  return {
    botId: id,
    threadId,
    busy,
    isWaiting,
    needsApproval: shownApprovals(bot).length > 0,
    bot: { id, name, color, mascotBody, mascotProp, avatarUrl, avatarCrop },
    restingExpression: botExpression({ ...bot, messages }),
    history: messages.filter(isStep),
    steps: turn.filter(isStep),
    reply: busy ? undefined : latestTurnReply(messages)?.text,
  };
}

/** `steps` is the end of `history`. Comparing the steps by identity keeps this cheap in a long thread. */
function isSameView(before: DesktopViewProps, after: DesktopViewProps): boolean {
  const { history } = before.thread;
  const comparableProps = ({ thread, ...props }: DesktopViewProps) => ({
    ...props,
    ...thread,
    history: thread.history.length,
    steps: thread.steps.length,
  });
  return (
    isDeepEqual(comparableProps(before), comparableProps(after)) &&
    after.thread.history.every((step, at) => step === history[at])
  );
}
