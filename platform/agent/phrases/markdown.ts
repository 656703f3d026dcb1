import { stripVTControlCharacters } from "node:util";
import { codeBlock, longestBacktickRun } from "@shared/values/code-block";

export const SHOWN_LINES = 20;
const SHOWN_IN_A_LINE = 2000;

/** Returns a fenced block with the first lines of a text. */
export function excerpt(text: string): string {
  const lines = stripVTControlCharacters(text).replace(/\n$/, "").split("\n");
  const more = lines.length - SHOWN_LINES;
  const shown = lines
    .slice(0, SHOWN_LINES)
    .map((line) => (line.length > SHOWN_IN_A_LINE ? `${line.slice(0, SHOWN_IN_A_LINE)}…` : line));
  return codeBlock((more > 0 ? [...shown, `… +${more}`] : shown).join("\n"));
}

/** Formats an error. Multi-line output is cut to its last lines, where the cause usually is. */
export function formatReason(reason: string): string {
  const lines = stripVTControlCharacters(reason).split("\n");
  return lines.length > 1 ? `:\n\n${codeBlock(lines.slice(-SHOWN_LINES).join("\n"))}` : `: ${lines[0]}`;
}

export function inlineCode(text: string): string {
  const mark = "`".repeat(longestBacktickRun(text) + 1);
  const blank = /^`|`$/.test(text) ? " " : "";
  return `${mark}${blank}${text.replace(/\s+/g, " ")}${blank}${mark}`;
}

export function quote(text: string): string {
  return text.replace(/^/gm, "> ");
}

export function withPlaceholder(texts: readonly string[], none: string): readonly string[] {
  return texts.length > 0 ? texts : [none];
}

export function bullets(texts: readonly string[]): string {
  return texts.map((text) => `- ${text}`).join("\n");
}

export function quotedList(texts: readonly string[], and = "and"): string {
  const quoted = texts.map((text) => `“${text}”`);
  return quoted.length < 2 ? quoted.join("") : `${quoted.slice(0, -1).join(", ")} ${and} ${quoted.at(-1)}`;
}
