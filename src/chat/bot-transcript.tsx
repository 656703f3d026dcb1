import { useState } from "react";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch } from "@/store";
import { useChatThread } from "./chat-thread";
import { TranscriptColumn, type TranscriptView } from "./column/transcript-column";
import { FreshThread } from "./fresh-thread";
import { lastAnswer } from "./last-messages";
import { useNewMessagesDivider } from "./new-messages/use-new-messages-divider";
import { anchorAmong, markBlocks } from "./rows/block-marks";
import { BlockRows } from "./rows/block-rows";
import { createBlockCutter } from "./rows/transcript-blocks";
import { ProvisioningNote } from "./work/provisioning-note";
import { WorkCard } from "./work/work-card";
import { workCardShown, workLabel } from "./work/work-label";

export interface BotTranscriptProps {
  /** As seen through its thread. */
  readonly bot: Bot;
  /** The branch that is shown. */
  readonly transcript: readonly ChatMessage[];
  /** The question that is being written anew. */
  readonly editedId?: string;
}

/** What was said and done in a thread of a bot. Draw it anew for another thread. */
export function BotTranscript(props: BotTranscriptProps) {
  const { bot, transcript } = props;
  return (
    <TranscriptColumn
      label={translate("chat.conversationWith", { name: bot.name })}
      threadId={bot.threadId}
      messages={transcript}
      hasMore={bot.hasMore}
      below={<Work bot={bot} transcript={transcript} />}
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
  const news = useNewMessagesDivider(bot, transcript, isFollowing);
  const last = transcript.at(-1);
  const isStreaming = bot.busy && last?.role === "bot" && last.kind === "text" && !last.turnTerminal;
  const marks = markBlocks(blocks, {
    anchorId,
    streamingId: isStreaming ? last.id : undefined,
    lastAnswerId: lastAnswer(transcript)?.id,
    lastId: last?.id,
    editedId,
    focusedId,
    [news.isFading ? "formerlyNewId" : "newId"]: news.id,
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
 * The question that the bot is at: nothing folds from there on. It stays so until the reader has seen the end, so that
 * nobody's text folds away under their eyes.
 */
function useAnchor(isBusy: boolean, transcript: readonly ChatMessage[], isFollowing: boolean): string | undefined {
  const current = isBusy ? currentQuestion(transcript)?.id : undefined;
  const [anchorId, setAnchorId] = useState(current);
  const isOver = current === undefined && isFollowing;
  if ((current !== undefined || isOver) && current !== anchorId) setAnchorId(current);
  return anchorId;
}

interface WorkProps extends Omit<BotTranscriptProps, "editedId"> {}

/** What the bot is at, below all that was said. */
function Work({ bot, transcript }: WorkProps) {
  const { id: botId, threadId, name, busy, activity, turnStartedAt } = bot;
  const { isPhone } = useChatThread();
  const dispatch = useDispatch();
  const isProvisioning = useAppStore(({ provisioning }) => provisioning[threadId] ?? provisioning[botId] ?? false);
  /** Who opens the thread in the midst of a turn has not seen it begin. */
  const [began, setBegan] = useState<number | "unseen" | undefined>(busy ? "unseen" : undefined);
  if (busy !== (began !== undefined)) setBegan(busy ? Date.now() : undefined);
  const beganAt = began === "unseen" ? currentQuestion(transcript)?.at : began;

  const last = transcript.at(-1);
  const isAsking = activity === "waiting-on-you" || pendingApprovals(transcript).length > 0;
  const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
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
        onStop={() => dispatch({ type: "interrupt", botId, threadId })}
      />
    </>
  );
}

/** What the bot is at while it is busy. */
function currentQuestion(transcript: readonly ChatMessage[]): ChatMessage | undefined {
  return transcript.findLast((message) => isOwnUserMessage(message) && !isSteered(message));
}

function isSteered(message: ChatMessage): boolean {
  return message.kind === "text" && message.steered === true;
}

function isRunningTool(message: ChatMessage | undefined): boolean {
  return message?.kind === "activity" && message.tool.ok === undefined;
}
