import { memo, type ReactNode, useMemo } from "react";
import type { ChatMessage } from "@/lib/records/message";
import { hasSameParts } from "@/lib/records/same-parts";
import { isSameDay } from "@/lib/time/date-format";
import { useChatThread } from "../chat-thread";
import { Stretch } from "../column/stretch";
import { NewMessagesDivider } from "../new-messages/new-messages-divider";
import type { BlockMarks } from "./block-marks";
import { DaySeparator } from "./day-separator";
import { MessageRow } from "./message-row";
import { ToolRun } from "./tool-run";
import { rowKey, type TranscriptBlock } from "./transcript-blocks";
import { chatTranscriptRows, isFoldableToolActivity, type TranscriptRow } from "./transcript-rows";
import { TurnGroup } from "./turn-group";

/** What a row is high about, in pixels. */
const ROW_HEIGHT = 60;

export interface BlockRowsProps {
  readonly block: TranscriptBlock;
  readonly marks: BlockMarks;
  /** It comes while the reader is elsewhere. Of no meaning later. */
  readonly beginsFar: boolean;
}

/** The rows of a stretch of a thread. */
export const BlockRows = memo(
  function BlockRows({ block, marks, beginsFar }: BlockRowsProps) {
    return (
      <Stretch
        expectedHeight={beginsFar ? block.messages.length * ROW_HEIGHT : undefined}
        isNeeded={marks.focusedId !== undefined}
        isLive={marks.anchorId !== undefined}
        className="flex flex-none flex-wrap content-start gap-x-2 gap-y-3.5"
      >
        {() => <Rows block={block} marks={marks} />}
      </Stretch>
    );
  },
  (one, other) => one.block === other.block && hasSameParts(one.marks, other.marks),
);

function Rows({ block, marks }: Omit<BlockRowsProps, "beginsFar">) {
  const { showsToolCalls } = useChatThread();
  const { messages, before } = block;
  const { anchorId, formerlyNewId, newId = formerlyNewId } = marks;
  const rows = useMemo(() => chatTranscriptRows(messages, anchorId), [messages, anchorId]);
  const newIds = useMemo(() => new Set(newId === undefined ? [] : idsFrom(messages, newId)), [messages, newId]);

  const drawn: ReactNode[] = [];
  let previous = marks.isFirst ? undefined : before;
  let isNewDue = newIds.size > 0;
  for (const row of rows) {
    const held = row.kind === "message" ? [row.message] : row.messages;
    const [first] = held;
    if (!first) continue;
    const isShown = showsToolCalls || !isOfToolCalls(row);
    if (isShown && (!previous || !isSameDay(previous.at, first.at))) {
      drawn.push(<DaySeparator key={`day of ${first.id}`} time={first.at} />);
    }
    if (isNewDue && held.some(({ id }) => newIds.has(id))) {
      isNewDue = false;
      drawn.push(<NewMessagesDivider key="new" fading={formerlyNewId !== undefined} />);
    }
    if (!isShown) continue;
    drawn.push(<Row key={keyOf(row, previous)} row={row} marks={marks} />);
    previous = held.at(-1);
  }
  return drawn;
}

interface RowProps {
  readonly row: TranscriptRow;
  readonly marks: BlockMarks;
}

function Row({ row, marks }: RowProps) {
  if (row.kind === "message") return <MarkedRow message={row.message} marks={marks} />;
  const { messages } = row;
  const isForced = messages.some(({ id }) => id === marks.focusedId);
  const rows = () => messages.map((message) => <MessageRow key={message.id} message={message} />);
  if (row.kind === "run") {
    return (
      <ToolRun messages={row.messages} forceOpen={isForced}>
        {rows}
      </ToolRun>
    );
  }
  return (
    <TurnGroup label={row.label} forceOpen={isForced}>
      {rows}
    </TurnGroup>
  );
}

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

function isOfToolCalls(row: TranscriptRow): boolean {
  return row.kind === "run" || (row.kind === "message" && isFoldableToolActivity(row.message));
}

function keyOf(row: TranscriptRow, previous: ChatMessage | undefined): string {
  return row.kind === "message" ? rowKey(row.message, previous) : row.id;
}

function idsFrom(messages: readonly ChatMessage[], id: string): readonly string[] {
  const start = messages.findIndex((message) => message.id === id);
  return start < 0 ? [] : messages.slice(start).map((message) => message.id);
}
