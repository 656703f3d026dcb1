import type { MemoryIndexStats } from "@/lib/records/memory";

const NEAR_SHARE = 0.8;
const ADVICE = "Trim this file or move notes into a topic file.";

export interface MemoryBudget {
  readonly level: "over" | "near" | "ok";
  /** The used fraction of each limit; it can exceed 1. */
  readonly lineShare: number;
  readonly byteShare: number;
  readonly sentence: string;
  /** Set if part of the file is not loaded. */
  readonly warning?: string;
}

/** How much of its budget the main memory file uses. */
export function memoryBudget(stats: MemoryIndexStats): MemoryBudget {
  const { lines, bytes, maxLines, maxBytes, truncated } = stats;
  const lineShare = maxLines ? lines / maxLines : 0;
  const byteShare = maxBytes ? bytes / maxBytes : 0;
  const sentence = `${lines} of ${maxLines} lines · ${formatBytesKb(bytes)} of ${formatBytesKb(maxBytes)} — only the first ${maxLines} lines load each turn.`;
  if (truncated) return { level: "over", lineShare, byteShare, sentence, warning: truncationWarning(stats) };
  return { level: Math.max(lineShare, byteShare) >= NEAR_SHARE ? "near" : "ok", lineShare, byteShare, sentence };
}

/** Formats as "812 B", "1 KB" or "19.5 KB". */
export function formatBytesKb(bytes: number): string {
  return bytes < 1024 ? `${bytes} B` : `${Number((bytes / 1024).toFixed(1))} KB`;
}

function truncationWarning({ lines, bytes, loadedLines, loadedBytes }: MemoryIndexStats): string {
  const cut = lines - loadedLines;
  if (cut <= 0) {
    return `${formatBytesKb(bytes)} saved, ${formatBytesKb(loadedBytes)} load into every conversation — the rest is not being loaded. ${ADVICE}`;
  }
  return `${lines} lines saved, ${loadedLines} load into every conversation — ${cut} ${cut === 1 ? "line is" : "lines are"} not being loaded. ${ADVICE}`;
}
