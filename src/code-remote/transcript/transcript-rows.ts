import type { IdeChatEntry } from "@shared/code-remote/records";
import type { IdeWorkStep } from "./work-steps";

export type TranscriptItem = Exclude<IdeChatEntry, IdeWorkStep>;

interface RowPlace {
  /** A React key. It stays the same when the row grows and when earlier rows are omitted. */
  readonly key: string;
  /** The position of the row's first item in the transcript. */
  readonly start: number;
}

export type TranscriptRow =
  | (RowPlace & { readonly kind: "item"; readonly item: TranscriptItem })
  | (RowPlace & { readonly kind: "work"; readonly steps: readonly IdeWorkStep[] });

/** Groups consecutive steps of work into one row. Every other item gets a row of its own. */
export function groupWorkSteps(items: readonly IdeChatEntry[]): readonly TranscriptRow[] {
  const rows: TranscriptRow[] = [];
  const repeats = new Map<string, number>();
  let block: IdeWorkStep[] | undefined;
  for (const [start, item] of items.entries()) {
    if (item.k === "tool" && block) {
      block.push(item);
      continue;
    }
    const name = ideChatItemKey(item).slice(0, ROW_KEY_LENGTH);
    const repeat = repeats.get(name) ?? 0;
    repeats.set(name, repeat + 1);
    const place = { key: `${repeat} ${name}`, start };
    block = item.k === "tool" ? [item] : undefined;
    if (item.k !== "tool") rows.push({ kind: "item", ...place, item });
    else if (block) rows.push({ kind: "work", ...place, steps: block });
  }
  return rows;
}

/** Only this many characters of an item are part of its key, because the text of the last reply still grows. */
const ROW_KEY_LENGTH = 32;
const KEY_LENGTH = 200;

/** Returns a key that identifies an item in later versions of the transcript. */
export function ideChatItemKey(item: IdeChatEntry): string {
  return `${item.k}:${itemContent(item).slice(0, KEY_LENGTH)}`;
}

function itemContent(item: IdeChatEntry): string {
  switch (item.k) {
    case "tool":
      return `${item.name}|${item.summary ?? ""}`;
    case "todo":
      return item.items.map(({ text }) => text).join("|");
    default:
      return item.text;
  }
}

/** The position of the first item after the one that was seen last; -1 if there is none. */
export function indexAfterSeen(items: readonly IdeChatEntry[], seen: string | null | undefined): number {
  if (!seen) return -1;
  const next = items.findLastIndex((item) => ideChatItemKey(item) === seen) + 1;
  return next > 0 && next < items.length ? next : -1;
}

/** Reuses the previous objects for the items that did not change, so that only changed items render again. */
export function keepEqualItems(previous: readonly IdeChatEntry[], next: readonly IdeChatEntry[]): IdeChatEntry[] {
  const known = new Map(previous.map((item) => [JSON.stringify(item), item]));
  return next.map((item) => known.get(JSON.stringify(item)) ?? item);
}
