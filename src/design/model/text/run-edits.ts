import { MAX_TEXT } from "@shared/design/limits";
import { applySpanStyle, sliceSpans } from "@shared/design/span-editing";
import { mergeSpans, SPAN_PROPERTIES, spansText } from "@shared/design/spans";
import { safeHref } from "@shared/design/style";
import type { DesignSpan } from "@shared/design/types";

/** A range of characters, as offsets in UTF-16 code units with `start <= end`. A line break counts as one. */
export interface CharRange {
  readonly start: number;
  readonly end: number;
}

type Runs = readonly DesignSpan[];

/** Shown when a text has been shortened to `MAX_TEXT`. */
export const TEXT_LENGTH_HINT = `A text can be up to ${MAX_TEXT.toLocaleString("en")} characters`;

/** Returns a pasted text with line feeds as its only line breaks. Slides contain vertical tabs. */
export function withLineFeeds(text: string): string {
  return text.replace(/\r\n?|\v/g, "\n");
}

/** Shortens a text to a maximum length, without splitting a surrogate pair. */
export function truncateText(text: string, length = MAX_TEXT): string {
  return text.length <= length ? text : text.slice(0, Math.max(0, length)).replace(/[\ud800-\udbff]$/, "");
}

/**
 * Replaces a range with new text. The text takes the formatting of the first character that it replaces, or else of the
 * one before it.
 */
export function replaceRange(runs: Runs, { start, end }: CharRange, text: string): DesignSpan[] {
  const lookAt = start < end ? start : Math.max(0, start - 1);
  const [look] = sliceSpans(runs, lookAt, lookAt + 1);
  return mergeSpans([...sliceSpans(runs, 0, start), { ...look, text }, ...sliceSpans(runs, end, Infinity)]);
}

export function isUnderlined(runs: Runs, { start, end }: CharRange): boolean {
  return sliceSpans(runs, start, end).every(({ style }) => style?.["text-decoration"]?.includes("underline"));
}

export function toggleUnderline(runs: Runs, range: CharRange): DesignSpan[] {
  const style = { "text-decoration": isUnderlined(runs, range) ? null : "underline" };
  return applySpanStyle(runs, range.start, range.end, { style });
}

export function clearStyles(runs: Runs, { start, end }: CharRange): DesignSpan[] {
  const style = Object.fromEntries(SPAN_PROPERTIES.map((property) => [property, null]));
  return applySpanStyle(runs, start, end, { style, href: null });
}

/** Links and underlines the range. A blank address removes both the link and the underline. */
export function setLink(runs: Runs, { start, end }: CharRange, typed: string): DesignSpan[] {
  const address = typed.trim();
  const href = (address && (safeHref(address) ?? safeHref(`https://${address}`))) || null;
  return applySpanStyle(runs, start, end, { href, style: { "text-decoration": href && "underline" } });
}

/** Shortens runs to the maximum text length of the format. */
export function truncateRuns(runs: Runs): DesignSpan[] {
  return sliceSpans(runs, 0, truncateText(spansText(runs)).length);
}
