import { type ReactNode, Suspense } from "react";
import { z } from "zod";
import { ConnectorCard, RequestCard, RuleNote, SecretRequestCard } from "@/agent-requests";
import { isApprovalMessage } from "@/lib/approvals/approval-request";
import { parsePeerMessage } from "@/lib/conversation/peer-message";
import { messageEditId, useKeptInput } from "@/lib/drafts/kept-input";
import { memo } from "@/lib/language/use-language";
import type { ActivityMessage, ChatMessage, ConnectorMessage, SecretMessage, TextMessage } from "@/lib/records/message";
import { taskView } from "@/lib/threads/task-view";
import { errorHeadline } from "@/lib/turn-errors/error-headline";
import { isStoppedRow, isStopText, parseTurnError } from "@/lib/turn-errors/error-row";
import { BotScreenImage } from "@/media";
import { useAppStore } from "@/store";
import { classNames } from "@/ui/class-names";
import { useChatThread, useIsTurnOver } from "../chat-thread";
import { returnFocusOnUnmount } from "../column/thread-focus";
import { StoppedChip } from "../errors/stopped-chip";
import { TurnErrorCard } from "../errors/turn-error-card";
import { EditedMessage, editableText } from "../messages/edited-message";
import { MessageErrorBoundary } from "../messages/message-error-boundary";
import { Reply } from "../messages/reply";
import { useRegenerate } from "../messages/use-regenerate";
import { UserMessage, type UserMessageProps } from "../messages/user-message";
import { findEngine } from "../models/engine-lists";
import { RoutineRunRow } from "../routines/routine-run-card";
import { GoalRunCard } from "./goal-run-card";
import { StepRow } from "./step-row";
import { CompactionChip, DigestChip } from "./summary-chips";

export interface MessageRowProps {
  readonly message: ChatMessage;
  readonly isStreaming?: boolean;
  /** Whether this is the bot's last text message. */
  readonly isLastAnswer?: boolean;
  /** Whether this is the thread's last message. Only there can a failed turn be retried. */
  readonly isLast?: boolean;
  readonly isEager?: boolean;
  readonly isEdited?: boolean;
}

const ERROR_PREFIX = "error:";

/** Classes that join consecutive steps with a vertical line in the bot's colour. */
const AFTER_STEP =
  "relative [[data-step]+&]:-mt-3.5 [[data-step]+&]:before:absolute [[data-step]+&]:before:-top-1 [[data-step]+&]:before:left-2.25 [[data-step]+&]:before:h-2 [[data-step]+&]:before:w-px [[data-step]+&]:before:bg-(--line)";

/** Renders a message of any kind. Other code finds the row by its `data-mid` attribute. */
export const MessageRow = memo(function MessageRow(row: MessageRowProps) {
  const isStep = row.message.kind === "activity" || isApprovalMessage(row.message);
  return (
    <div
      ref={returnFocusOnUnmount}
      data-mid={row.message.id}
      data-step={isStep || undefined}
      className={classNames("group/row w-full min-w-0 empty:hidden", isStep && AFTER_STEP)}
    >
      <MessageView {...row} />
    </div>
  );
});

function MessageView(row: MessageRowProps): ReactNode {
  const { botId, threadId, group } = useChatThread();
  const { message } = row;
  switch (message.kind) {
    case "text":
      return <MessageBubble {...row} message={message} />;
    case "activity":
      return <ActivityView message={message} isLast={row.isLast} />;
    case "options":
      return (
        <MessageErrorBoundary fallbackText={message.card.subtitle || message.card.title}>
          <RequestCard message={message} botId={botId} threadId={threadId} groupId={group?.id} />
        </MessageErrorBoundary>
      );
    case "connector":
    case "secret":
      return <AccessRequest message={message} />;
    case "screen":
      return <BotScreenImage id={message.id} png={message.png} mime={message.mime} />;
    case "routine.run":
      return <RoutineRunRow message={message} />;
    case "digest":
      return <DigestChip message={message} />;
    case "compaction":
      return <CompactionChip message={message} />;
    case "goal.run":
      return <GoalRunCard message={message} />;
  }
}

/**
 * A bot's request for an app or a key. In a group chat, its card belongs to the group's thread, not to the bot's own.
 */
function AccessRequest({ message }: { readonly message: ConnectorMessage | SecretMessage }) {
  const { botId, threadId: ownThreadId, group } = useChatThread();
  if (!botId) return null;
  const threadId = group?.threadId ?? ownThreadId;
  return (
    <Suspense>
      {message.kind === "connector"
        ? message.connector && <ConnectorCard botId={botId} threadId={threadId} message={message} />
        : message.secret && <SecretRequestCard botId={botId} threadId={threadId} message={message} />}
    </Suspense>
  );
}

function MessageBubble({
  message,
  isLast,
  isEdited,
  isEager,
  ...reply
}: MessageRowProps & { readonly message: TextMessage }) {
  if (isStoppedRow(message)) return <WithRetry isLast={isLast}>{(retry) => <StoppedChip onRetry={retry} />}</WithRetry>;
  const error = parseTurnError(message);
  if (error) {
    return (
      <WithRetry isLast={isLast}>
        {(retry) => <TurnErrorCard messageId={message.id} error={error} isLast={isLast} onRetry={retry} />}
      </WithRetry>
    );
  }
  if (message.role === "bot" || parsePeerMessage(message)) {
    return <Reply message={message} isEager={isEager} {...reply} />;
  }
  return <OwnMessage message={message} isEdited={isEdited} isEager={isEager} />;
}

const editedText = z.string();

/** A message from the user, or its editor. An edit that the user has left unfinished is still open when they return. */
function OwnMessage({ message, isEdited = false, isEager }: UserMessageProps & Pick<MessageRowProps, "isEdited">) {
  // Key the edit by turn: the row id of a message that was sent from this page changes on reload.
  const version = useKeptInput(messageEditId(message.turnId ?? message.id), editableText(message.text), editedText);
  if (!isEdited && !version.isChanged) return <UserMessage message={message} isEager={isEager} />;
  return <EditedMessage message={message} version={version} isStartedNow={isEdited} />;
}

function ActivityView({ message, isLast }: { readonly message: ActivityMessage; readonly isLast?: boolean }) {
  const { botId, threadId } = useChatThread();
  const { id, tool, ruleNote } = message;
  if (tool.name.startsWith(ERROR_PREFIX)) return <FailedStep message={message} isLast={isLast} />;
  if (ruleNote) return <RuleNote note={ruleNote} messageId={id} botId={botId} threadId={threadId} />;
  return <StepRow message={message} />;
}

function FailedStep({ message, isLast }: { readonly message: ActivityMessage; readonly isLast?: boolean }) {
  const { botId, threadId } = useChatThread();
  const { id, tool } = message;
  const engine = useAppStore(({ bots, instances }) => {
    const bot = tool.setup && bots.find((candidate) => candidate.id === botId);
    return bot ? findEngine(instances, taskView(bot, threadId).modelSelection.instanceId) : undefined;
  });
  const detail = tool.name.slice(ERROR_PREFIX.length).trim();
  const error = { detail, headline: errorHeadline(detail) };
  return (
    <WithRetry isLast={isLast}>
      {(retry) =>
        isStopText(detail) ? (
          <StoppedChip onRetry={retry} />
        ) : (
          <TurnErrorCard messageId={id} error={error} isLast={isLast} engine={engine} onRetry={retry} />
        )
      }
    </WithRetry>
  );
}

interface WithRetryProps {
  readonly isLast?: boolean;
  readonly children: (retry: (() => void) | undefined) => ReactNode;
}

/** Passes a retry function to its children, but only for the thread's last message. */
function WithRetry({ isLast = false, children }: WithRetryProps) {
  const isTurnOver = useIsTurnOver();
  return children(useRegenerate(isLast && isTurnOver));
}
