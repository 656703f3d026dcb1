import { type ReactNode, useMemo } from "react";
import { isApprovalMessage } from "@/lib/approvals/approval-request";
import { memo } from "@/lib/language/use-language";
import type { ChatMessage } from "@/lib/records/message";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { isSameDay } from "@/lib/time/date-format";
import { useChatThread } from "../chat-thread";
import { VirtualBlock } from "../column/virtual-block";
import { NewMessagesDivider } from "../new-messages/new-messages-divider";
import type { BlockMarks } from "./block-marks";
import { BotExchangeToggle } from "./bot-exchange";
import { DaySeparator } from "./day-separator";
import { MessageRow } from "./message-row";
import { MessageSenderScope } from "./message-sender-scope";
import { ToolRun } from "./tool-run";
import { rowKey, type TranscriptBlock } from "./transcript-blocks";
import { chatTranscriptRows, groupTranscriptRows, isFoldableToolActivity, type TranscriptRow } from "./transcript-rows";
import { TurnGroup } from "./turn-group";

/** The estimated height of a row, in pixels. */
const ROW_HEIGHT = 60;

export interface BlockRowsProps {
  readonly block: TranscriptBlock;
  readonly marks: BlockMarks;
  /** Whether the block mounts off screen, as a placeholder. Only the initial value matters. */
  readonly beginsFar: boolean;
}

/** Renders one block of the transcript, virtualised and memoised. */
export const BlockRows = memo(
  function BlockRows({ block, marks, beginsFar }: BlockRowsProps) {
    return (
      <VirtualBlock
        expectedHeight={beginsFar ? block.messages.length * ROW_HEIGHT : undefined}
        isNeeded={marks.focusedId !== undefined}
        isLive={marks.anchorId !== undefined || isOpenQuestion(block.messages.at(-1))}
        className="flex flex-none flex-wrap content-start gap-x-2 gap-y-3.5"
      >
        {() => <Rows block={block} marks={marks} />}
      </VirtualBlock>
    );
  },
  (one, other) => one.block === other.block && isShallowEqual(one.marks, other.marks),
);

/**
 * Whether the message is a question that the user has not answered yet. Excludes approvals, because screen readers
 * announce them above the composer.
 */
function isOpenQuestion(message: ChatMessage | undefined): boolean {
  if (message?.kind !== "options" || isApprovalMessage(message)) return false;
  const { requestId, answered, dismissed } = message.card;
  return Boolean(requestId && !answered && !dismissed);
}

function Rows({ block, marks }: Omit<BlockRowsProps, "beginsFar">) {
  const { showsToolCalls, group } = useChatThread();
  const { messages, before } = block;
  const { anchorId, formerlyNewId, newId = formerlyNewId } = marks;
  const isGroup = group !== undefined;
  const rows = useMemo(
    () => (isGroup ? groupTranscriptRows(messages, showsToolCalls) : chatTranscriptRows(messages, anchorId)),
    [isGroup, showsToolCalls, messages, anchorId],
  );
  const newIds = useMemo(() => new Set(newId === undefined ? [] : messageIdsFrom(messages, newId)), [messages, newId]);

  const elements: ReactNode[] = [];
  let previous = marks.isFirst ? undefined : before;
  let isNewDue = newIds.size > 0;
  for (const row of rows) {
    const held = row.kind === "message" ? [row.message] : row.messages;
    const [first] = held;
    if (!first) continue;
    const isShown = showsToolCalls || !isToolCallRow(row);
    if (isShown && (!previous || !isSameDay(previous.at, first.at))) {
      elements.push(<DaySeparator key={`day of ${first.id}`} time={first.at} />);
    }
    if (isNewDue && held.some(({ id }) => newIds.has(id))) {
      isNewDue = false;
      elements.push(<NewMessagesDivider key="new" fading={formerlyNewId !== undefined} />);
    }
    if (!isShown) continue;
    const key = row.kind === "message" && first === messages[0] ? block.key : keyOf(row, previous);
    const view = <Row key={key} row={row} marks={marks} />;
    const isOfSender = isGroup && row.kind !== "exchange";
    elements.push(
      isOfSender ? (
        <MessageSenderScope key={key} message={first} previous={previous}>
          {view}
        </MessageSenderScope>
      ) : (
        view
      ),
    );
    previous = held.at(-1);
  }
  return elements;
}

interface RowProps {
  readonly row: TranscriptRow;
  readonly marks: BlockMarks;
}

/** Memoised, because a streamed word renders its whole block again. Compares fields: each `row` is a new object. */
const Row = memo(
  function Row({ row, marks }: RowProps) {
    if (row.kind === "message") return <MarkedRow message={row.message} marks={marks} />;
    const { messages } = row;
    const isForced = messages.some(({ id }) => id === marks.focusedId);
    const renderRows = () => messages.map((message) => <MessageRow key={message.id} message={message} />);
    if (row.kind === "exchange") {
      return (
        <BotExchangeToggle messages={row.messages} forceOpen={isForced}>
          {() =>
            row.messages.map((message, index) => (
              <MessageSenderScope key={message.id} message={message} previous={row.messages[index - 1]}>
                <MessageRow message={message} />
              </MessageSenderScope>
            ))
          }
        </BotExchangeToggle>
      );
    }
    if (row.kind === "run") {
      return (
        <ToolRun messages={row.messages} forceOpen={isForced}>
          {renderRows}
        </ToolRun>
      );
    }
    return (
      <TurnGroup label={row.label} forceOpen={isForced}>
        {renderRows}
      </TurnGroup>
    );
  },
  (one, other) => isShallowEqual(one.row, other.row, isShallowEqual) && isShallowEqual(one.marks, other.marks),
);

function MarkedRow({ message, marks }: { readonly message: ChatMessage; readonly marks: BlockMarks }) {
  const { id } = message;
  return (
    <MessageRow
      message={message}
      isStreaming={id === marks.streamingId}
      isLastAnswer={id === marks.lastAnswerId}
      isLast={id === marks.lastId}
      isEager={id === marks.lastId}
      isEdited={id === marks.editedId}
    />
  );
}

function isToolCallRow(row: TranscriptRow): boolean {
  return row.kind === "run" || (row.kind === "message" && isFoldableToolActivity(row.message));
}

function keyOf(row: TranscriptRow, previous: ChatMessage | undefined): string {
  return row.kind === "message" ? rowKey(row.message, previous) : row.id;
}

function messageIdsFrom(messages: readonly ChatMessage[], id: string): readonly string[] {
  const start = messages.findIndex((message) => message.id === id);
  return start < 0 ? [] : messages.slice(start).map((message) => message.id);
}
