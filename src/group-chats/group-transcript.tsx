import { type ReactNode, useMemo } from "react";
import {
  type ChatThread,
  ChatThreadContext,
  isRunningTool,
  ThreadRows,
  TranscriptColumn,
  turnStartMessage,
  WorkCard,
  workCardShown,
  workLabel,
} from "@/chat";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { currentStep } from "@/lib/conversation/turn-reply";
import { groupDraftId } from "@/lib/drafts/draft";
import { translate } from "@/lib/language/translate";
import { useSimpleMode } from "@/lib/layout/simple-mode";
import { useIsOnline } from "@/lib/network/use-is-online";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import { awaitingBotReply, runningToolBotId } from "@/lib/rooms/awaited-reply";
import { groupEmptyHint } from "@/lib/rooms/responder";
import { waitsForConnection } from "@/lib/tools/current-activity";
import { BotAvatar } from "@/mascot";
import { useAppStore } from "@/store";
import { useShowsToolCalls } from "@/store/use-shows-tool-calls";

export interface GroupTranscriptProps {
  readonly group: Group;
  readonly members: readonly Bot[];
  readonly isPhone: boolean;
}

const NO_MESSAGES: readonly ChatMessage[] = [];
const GREETING_FACES = 3;

/**
 * The messages of a group chat's open thread. Use the thread's id as the React key, because the scroll state belongs to
 * one thread.
 */
export function GroupTranscript({ group, members, isPhone }: GroupTranscriptProps) {
  const { name, threadId, messages = NO_MESSAGES, busyBotId, working, hasMore = false } = group;
  const last = messages.at(-1);
  const isReplying = last?.role === "bot" && last.kind === "text" && !last.turnTerminal;
  return (
    <ChatThreadContext value={useRoomThread(group, members, isPhone)}>
      <TranscriptColumn
        label={translate("room.aria", { name })}
        threadId={threadId}
        messages={messages}
        hasMore={hasMore}
        below={<SpeakerStatus group={group} members={members} isPhone={isPhone} last={last} />}
      >
        {(view) => (
          <>
            {messages.length === 0 && !working && <EmptyGroup group={group} members={members} />}
            <ThreadRows
              threadId={threadId}
              isBusy={working}
              isStreaming={isReplying && busyBotId !== null && last.from?.botId === busyBotId}
              transcript={messages}
              view={view}
            />
          </>
        )}
      </TranscriptColumn>
    </ChatThreadContext>
  );
}

/**
 * Returns the context that all rows of the transcript share. A row with a bot's message replaces `botId` and `threadId`
 * with those of the bot that sent it.
 */
function useRoomThread({ id, threadId, name }: Group, members: readonly Bot[], isPhone: boolean): ChatThread {
  const isSimple = useSimpleMode();
  const showsToolCalls = useShowsToolCalls();
  // A member's record changes with each of its messages, but the rows need only these fields.
  const written = JSON.stringify(members.map(({ name, color, hidden }) => ({ name, color, hidden })));
  return useMemo(
    (): ChatThread => ({
      botId: "",
      threadId,
      botName: name,
      draftId: groupDraftId(id, threadId),
      peers: JSON.parse(written),
      showsToolCalls,
      isSimple,
      isPhone,
      group: { id, threadId },
      startEdit: () => {}, // messages of a group chat cannot be edited
    }),
    [id, threadId, name, written, showsToolCalls, isSimple, isPhone],
  );
}

interface SpeakerStatusProps extends GroupTranscriptProps {
  readonly last: ChatMessage | undefined;
}

/** Shows who is working on a reply, below the last message. */
function SpeakerStatus({ group, members, isPhone, last }: SpeakerStatusProps): ReactNode {
  const { threadId, tasks, busyBotId, working, turnStartedAt, messages = NO_MESSAGES } = group;
  useIsOnline(); // re-renders on connection changes, because the labels depend on the connection
  const speakerId = busyBotId ?? runningToolBotId(working, busyBotId, last);
  const speaker = members.find(({ id }) => id === speakerId);
  const isProvisioning = useAppStore(({ provisioning }) => speaker !== undefined && provisioning[speaker.id] === true);
  const isAwaited = awaitingBotReply(speaker !== undefined, last, speaker?.id);
  const hasQuestion = tasks.some((task) => task.threadId === threadId && task.waitingBotId !== undefined);
  const isAsking = hasQuestion || pendingApprovals(messages).length > 0;
  const current = currentStep(messages);
  const shown = speaker ?? members[0];
  if (!shown) return null;
  return (
    <WorkCard
      visible={workCardShown(working, last, speaker?.id) && isAwaited && !isAsking}
      avatar={
        <BotAvatar
          bot={shown}
          size={36}
          state={isRunningTool(current) ? "working" : "thinking"}
          forward={false}
          trackPointer={false}
          label=""
        />
      }
      name={shown.name}
      isWaiting={waitsForConnection(current)}
      label={workLabel({ last: current, computerStatus: isProvisioning ? "provisioning" : undefined })}
      since={turnStartedAt ?? turnStartMessage(messages)?.at}
      isPhone={isPhone}
    />
  );
}

function EmptyGroup({ group, members }: Pick<GroupTranscriptProps, "group" | "members">) {
  return (
    <div className="flex flex-col items-center py-8 text-center">
      <div className="flex -space-x-2.5">
        {members.slice(0, GREETING_FACES).map((bot) => (
          <BotAvatar key={bot.id} bot={bot} size={52} state={bot.mascotExpression ?? "happy"} calm label="" />
        ))}
      </div>
      <h2 className="mt-4 font-semibold text-2xl">{group.name}</h2>
      <p className="mt-1.5 max-w-100 text-ink-secondary">{groupEmptyHint(group, members)}</p>
    </div>
  );
}
