import { FORMS } from "./forms";
import { match } from "./line-forms";
import type { Step } from "./step";

interface ParsedMessage {
  /** Tasks run in sequence; the steps of one task run concurrently. */
  readonly tasks: readonly (readonly Step[])[];
  /** Lines that match no form. */
  readonly leftOver: readonly string[];
}

/**
 * Parses a message. A multi-line value that starts on its form's line runs until the next line that matches a form; one
 * that starts on the following line takes the rest of the message, or one fenced block. `pasted` is text that the user
 * attached: it is never parsed for steps, and only fills a value that the message leaves empty.
 */
export function parseMessage(text: string, pasted = ""): ParsedMessage {
  const lines = text.split("\n");
  const tasks: Step[][] = [];
  const leftOver: string[] = [];
  for (let next = 0; next < lines.length; ) {
    const line = (lines[next++] ?? "").trim();
    if (!line) continue;
    const found = match(FORMS, line, "loose");
    if (!found) {
      leftOver.push(line);
      continue;
    }
    next += takeLines(found.slots, lines.slice(next), pasted);
    const step = found.form.meaning(found.slots);
    const before = tasks.at(-1);
    if (line.startsWith("+") && before) before.push(step);
    else tasks.push([step]);
  }
  return { tasks, leftOver };
}

/** Fills the form's multi-line slot from the following lines, and returns how many lines it consumed. */
function takeLines(slots: Record<string, string>, following: readonly string[], pasted: string): number {
  const slot = "lines" in slots ? "lines" : "block" in slots ? "block" : undefined;
  if (!slot) return 0;
  if (slots[slot]) {
    const end = following.findIndex((line) => match(FORMS, line.trim(), "exact"));
    const own = end < 0 ? following : following.slice(0, end);
    slots[slot] = [slots[slot], ...own].join("\n").trimEnd();
    return own.length;
  }
  const fence = slot === "block" ? fencedBlock(following) : undefined;
  if (fence) {
    slots[slot] = fence.text;
    return fence.lines;
  }
  const rest = following
    .join("\n")
    .replace(/^\s*\n/, "")
    .trimEnd();
  slots[slot] = rest || pasted;
  return following.length;
}

function fencedBlock(lines: readonly string[]): { text: string; lines: number } | undefined {
  const first = lines.findIndex((line) => line.trim());
  const fence = /^\s*(`{3,}|~{3,})/.exec(lines[first] ?? "")?.[1];
  if (!fence) return undefined;
  const last = lines.findIndex((line, index) => index > first && line.trim() === fence);
  return last < 0 ? undefined : { text: lines.slice(first + 1, last).join("\n"), lines: last + 1 };
}
