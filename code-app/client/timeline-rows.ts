import type { TimelineEntry, TimelineItem, ToolDetail } from "@shared/code/daemon-protocol";

type ToolCall = Extract<TimelineItem, { type: "tool_call" }>;

/** A timeline as displayed. Each row has the sequence number of its first entry. */
export interface Rows {
  readonly rows: readonly TimelineEntry[];
  readonly lastSeq: number;
}

export const NO_ROWS: Rows = { rows: [], lastSeq: 0 };

/**
 * Adds entries to the rows. Joins text pieces, and the states of the same tool call. Ignores entries that were added
 * before.
 */
export function addEntries(before: Rows, entries: readonly TimelineEntry[]): Rows {
  const rows = [...before.rows];
  let { lastSeq } = before;
  for (const { seq, item } of entries) {
    if (seq <= lastSeq) continue;
    lastSeq = seq;
    const last = rows.at(-1);
    const isPiece = item.type === "assistant_message" || item.type === "reasoning";
    if (isPiece && last?.item.type === item.type) {
      rows[rows.length - 1] = { seq: last.seq, item: { ...item, text: last.item.text + item.text } };
    } else if (item.type === "tool_call" && last?.item.type === "tool_call" && last.item.callId === item.callId) {
      rows[rows.length - 1] = { seq: last.seq, item: { ...item, detail: withOutput(item, last.item.detail.output) } };
    } else rows.push({ seq, item });
  }
  return { rows, lastSeq };
}

function withOutput({ status, detail }: ToolCall, earlier = ""): ToolDetail {
  const { output } = detail;
  return { ...detail, output: (status === "running" ? earlier + (output ?? "") : (output ?? earlier)) || undefined };
}
