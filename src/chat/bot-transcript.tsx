import { useState } from "react";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { watchBot } from "@/lib/computer/panel-view";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch } from "@/store";
import { useChatThread } from "./chat-thread";
import { TranscriptColumn, type TranscriptView } from "./column/transcript-column";
import { FreshThread } from "./fresh-thread";
import { lastBotMessage } from "./last-messages";
import { useNewMessagesDivider } from "./new-messages/use-new-messages-divider";
import { anchorAmong, markBlocks } from "./rows/block-marks";
import { BlockRows } from "./rows/block-rows";
import { createBlockCutter } from "./rows/transcript-blocks";
import { ProvisioningNote } from "./work/provisioning-note";
import { WorkCard } from "./work/work-card";
import { workCardShown, workLabel } from "./work/work-label";

export interface BotTranscriptProps {
  /** The bot with its current thread's fields applied (see `taskView`). */
  readonly bot: Bot;
  /** The messages of the active branch. */
  readonly transcript: readonly ChatMessage[];
  /** The user message that is being edited. */
  readonly editedId?: string;
}

/** The transcript of one thread. Key it by thread: it holds per-thread scroll state. */
export function BotTranscript(props: BotTranscriptProps) {
  const { bot, transcript } = props;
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
          <ThreadRows {...props} view={view} />
        </>
      )}
    </TranscriptColumn>
  );
}

function ThreadRows({ bot, transcript, editedId, view }: BotTranscriptProps & { readonly view: TranscriptView }) {
  const { visible, before, isFollowing, focusedId } = view;
  const [cutBlocks] = useState(createBlockCutter);
  const blocks = cutBlocks(visible, before);
  const anchorId = anchorAmong(visible, transcript, useAnchor(bot.busy, transcript, isFollowing));
  const divider = useNewMessagesDivider(bot, transcript, isFollowing);
  const last = transcript.at(-1);
  const isStreaming = bot.busy && last?.role === "bot" && last.kind === "text" && !last.turnTerminal;
  const marks = markBlocks(blocks, {
    anchorId,
    streamingId: isStreaming ? last.id : undefined,
    lastAnswerId: lastBotMessage(transcript)?.id,
    lastId: last?.id,
    editedId,
    focusedId,
    [divider.isFading ? "formerlyNewId" : "newId"]: divider.id,
  });
  return blocks.map((block, index) => (
    <BlockRows
      key={block.key}
      block={block}
      marks={marks[index] ?? {}}
      beginsFar={!isFollowing && index < blocks.length - 1}
    />
  ));
}

/**
 * Returns the id of the user message that started the running turn; rows after it are not collapsed. The anchor
 * outlasts the turn until the user scrolls to the bottom, so that text does not collapse while it is being read.
 */
function useAnchor(isBusy: boolean, transcript: readonly ChatMessage[], isFollowing: boolean): string | undefined {
  const current = isBusy ? turnStartMessage(transcript)?.id : undefined;
  const [anchorId, setAnchorId] = useState(current);
  const isOver = current === undefined && isFollowing;
  if ((current !== undefined || isOver) && current !== anchorId) setAnchorId(current);
  return anchorId;
}

interface TurnStatusProps extends Omit<BotTranscriptProps, "editedId"> {}

/** The status of the running turn, shown below the last message. */
function TurnStatus({ bot, transcript }: TurnStatusProps) {
  const { id: botId, threadId, name, busy, activity, turnStartedAt } = bot;
  const { isPhone } = useChatThread();
  const dispatch = useDispatch();
  const isProvisioning = useAppStore(({ provisioning }) => provisioning[threadId] ?? provisioning[botId] ?? false);
  /** When this component saw the turn start; "unseen" if the thread was opened mid-turn. */
  const [began, setBegan] = useState<number | "unseen" | undefined>(busy ? "unseen" : undefined);
  if (busy !== (began !== undefined)) setBegan(busy ? Date.now() : undefined);
  const beganAt = began === "unseen" ? turnStartMessage(transcript)?.at : began;

  const last = transcript.at(-1);
  const isAsking = activity === "waiting-on-you" || pendingApprovals(transcript).length > 0;
  const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
  function watch() {
    watchBot(botId);
    dispatch({ type: "toggleComputer", open: true });
  }
  return (
    <>
      {isProvisioning && <ProvisioningNote isPhone={isPhone} />}
      <WorkCard
        visible={workCardShown(busy, last) && !isAsking}
        avatar={
          <BotAvatar
            bot={bot}
            size={36}
            state={isRunningTool(last) ? "working" : "thinking"}
            forward={false}
            trackPointer={false}
            label=""
          />
        }
        name={name}
        label={workLabel({ last, computerStatus: task?.computerStatus })}
        since={turnStartedAt ?? beganAt}
        isPhone={isPhone}
        onWatch={isRemoteClient() ? undefined : watch}
        onStop={() => dispatch({ type: "interrupt", botId, threadId })}
      />
    </>
  );
}

/** The user message that started the latest turn. Messages sent mid-turn do not count. */
function turnStartMessage(transcript: readonly ChatMessage[]): ChatMessage | undefined {
  return transcript.findLast((message) => isOwnUserMessage(message) && !isSteered(message));
}

function isSteered(message: ChatMessage): boolean {
  return message.kind === "text" && message.steered === true;
}

function isRunningTool(message: ChatMessage | undefined): boolean {
  return message?.kind === "activity" && message.tool.ok === undefined;
}
