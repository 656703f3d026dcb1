import { useState } from "react";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { selectLiveView } from "@/lib/computer/panel-view";
import { currentStep, lastTurnMessage, startsTurn } from "@/lib/conversation/turn-reply";
import { translate } from "@/lib/language/translate";
import { useIsOnline } from "@/lib/network/use-is-online";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { waitsForConnection } from "@/lib/tools/current-activity";
import { BotAvatar } from "@/mascot";
import { botActivity } from "@/mascot/bot-activity";
import { useAppStore, useDispatch } from "@/store";
import { useChatThread } from "./chat-thread";
import { TranscriptColumn } from "./column/transcript-column";
import { FreshThread } from "./fresh-thread";

import { ThreadRows } from "./rows/thread-rows";

import { ProvisioningNote } from "./work/provisioning-note";
import { WorkCard } from "./work/work-card";
import { isRunningTool, workCardShown, workLabel } from "./work/work-label";

export interface BotTranscriptProps {
  /** The bot with its current thread's fields applied (see `taskView`). */
  readonly bot: Bot;
  /** The messages of the active branch. */
  readonly transcript: readonly ChatMessage[];
  /** The user message that is being edited. */
  readonly editedId?: string;
}

/** The transcript of one thread. Key it by thread: it holds per-thread scroll state. */
export function BotTranscript({ bot, transcript, editedId }: BotTranscriptProps) {
  return (
    <TranscriptColumn
      label={translate("chat.conversationWith", { name: bot.name })}
      threadId={bot.threadId}
      messages={transcript}
      hasMore={bot.hasMore}
      below={<TurnStatus bot={bot} transcript={transcript} />}
    >
      {(view) => (
        <>
          {transcript.length === 0 && !bot.busy && <FreshThread bot={bot} />}
          <ThreadRows
            threadId={bot.threadId}
            isBusy={bot.busy}
            isStreaming={bot.busy && isUnfinishedReply(lastTurnMessage(transcript))}
            transcript={transcript}
            editedId={editedId}
            view={view}
          />
        </>
      )}
    </TranscriptColumn>
  );
}

interface TurnStatusProps extends Omit<BotTranscriptProps, "editedId"> {}

/** The status of the running turn, shown below the last message. */
function TurnStatus({ bot, transcript }: TurnStatusProps) {
  const { id: botId, threadId, name, busy, activity, turnStartedAt } = bot;
  const { isPhone } = useChatThread();
  const dispatch = useDispatch();
  const isOnline = useIsOnline(); // also renders the labels again when the connection changes
  const isProvisioning = useAppStore(({ provisioning }) => provisioning[threadId] ?? provisioning[botId] ?? false);
  /** When this component saw the turn start; "unseen" if the thread was opened mid-turn. */
  const [began, setBegan] = useState<number | "unseen" | undefined>(busy ? "unseen" : undefined);
  const [openedAt] = useState(Date.now);
  if (busy !== (began !== undefined)) {
    // After a reload, the messages of a running turn are there before the bot counts as busy.
    const latest = lastTurnMessage(transcript);
    const isMidTurn = latest !== undefined && !latest.turnTerminal && latest.at < openedAt;
    setBegan(busy ? (isMidTurn ? "unseen" : Date.now()) : undefined);
  }
  const beganAt = began === "unseen" ? transcript.findLast(startsTurn)?.at : began;

  const last = transcript.at(-1);
  const current = currentStep(transcript);
  const isAsking = activity === "waiting-on-you" || pendingApprovals(transcript).length > 0;
  const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
  function openLiveView() {
    selectLiveView(botId);
    dispatch({ type: "toggleComputer", open: true });
  }
  return (
    <>
      {/* Without a connection, the app cannot reach the computer, which may be running. */}
      {isProvisioning && isOnline && <ProvisioningNote isPhone={isPhone} />}
      <WorkCard
        visible={workCardShown(busy, last) && !isAsking}
        avatar={
          <BotAvatar
            bot={bot}
            size={36}
            state={isRunningTool(current) ? "working" : "thinking"}
            activity={botActivity({ ...bot, messages: transcript })}
            forward={false}
            trackPointer={false}
            label=""
          />
        }
        name={name}
        isWaiting={waitsForConnection(current)}
        label={workLabel({ last: current, computerStatus: task?.computerStatus })}
        since={turnStartedAt ?? beganAt}
        isPhone={isPhone}
        onWatch={isRemoteClient() ? undefined : openLiveView}
      />
    </>
  );
}

function isUnfinishedReply(message: ChatMessage | undefined): boolean {
  return message?.role === "bot" && message.kind === "text" && !message.turnTerminal;
}
