import { FORMS } from "./forms";
import { matchForm } from "./line-forms";
import type { Step } from "./step";

interface ParsedMessage {
  /** The tasks, which run one after another. The steps of one task run concurrently. */
  readonly tasks: readonly (readonly Step[])[];
  /** The lines that match no form, except pleasantries. */
  readonly leftOver: readonly string[];
}

/** Matches lines that contain no request, such as greetings, thanks and quotations. */
const PLEASANTRIES = /^(?:hi|hello|hey|thanks|thank you|good (?:morning|afternoon|evening))\b|^(?:>|💬)/i;

/**
 * The maximum number of lines that are compared with the forms, which is slow. Longer messages are texts, not requests.
 */
const COMPARED_MAX = 5000;

/**
 * Parses a message. A multi-line value that starts on its form's line ends before the next line that matches a form. A
 * value that starts on the following line takes the rest of the message, or one fenced block. `pasted` is text that the
 * user attached: it is not parsed for steps, and only replaces a value that is empty in the message.
 */
export function parseMessage(text: string, pasted = ""): ParsedMessage {
  const lines = text.split("\n");
  const tasks: Step[][] = [];
  const leftOver: string[] = [];
  let compared = 0;
  const findForm = (line: string, how: "exact" | "loose") =>
    compared++ < COMPARED_MAX ? matchForm(FORMS, line, how) : undefined;
  for (let next = 0; next < lines.length; ) {
    const line = (lines[next++] ?? "").trim();
    if (!line) continue;
    const found = findForm(line, "loose");
    if (!found) {
      if (!PLEASANTRIES.test(line)) leftOver.push(line);
      continue;
    }
    next = fillMultilineSlot(found.slots, lines, next);
    const step = found.form.meaning(found.slots);
    const before = tasks.at(-1);
    if (line.startsWith("+") && before) before.push(step);
    else tasks.push([step]);
  }
  return { tasks, leftOver };

  /**
   * Fills the form's multi-line slot from the following lines, and returns the index of the first line after its value.
   */
  function fillMultilineSlot(slots: Record<string, string>, lines: readonly string[], start: number): number {
    const slot = "lines" in slots ? "lines" : "block" in slots ? "block" : undefined;
    if (!slot) return start;
    if (slots[slot]) {
      let end = start;
      while (end < lines.length && !findForm((lines[end] ?? "").trim(), "exact")) end++;
      slots[slot] = [slots[slot], ...lines.slice(start, end)].join("\n").trimEnd();
      return end;
    }
    const fence = slot === "block" ? fencedBlock(lines, start) : undefined;
    if (fence) {
      slots[slot] = fence.text;
      return fence.end;
    }
    const rest = lines
      .slice(start)
      .join("\n")
      .replace(/^\s*\n/, "")
      .trimEnd();
    slots[slot] = rest || pasted;
    return lines.length;
  }
}

function fencedBlock(lines: readonly string[], start: number): { text: string; end: number } | undefined {
  let first = start;
  while (first < lines.length && !lines[first]?.trim()) first++;
  const fence = /^\s*(`{3,}|~{3,})/.exec(lines[first] ?? "")?.[1];
  if (!fence) return undefined;
  for (let last = first + 1; last < lines.length; last++) {
    if (lines[last]?.trim() === fence) return { text: lines.slice(first + 1, last).join("\n"), end: last + 1 };
  }
  return undefined;
}
