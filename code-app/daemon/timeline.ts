import { existsSync, readFileSync, rmSync } from "node:fs";
import type { TimelineEntry, TimelineItem } from "@shared/code/daemon-protocol";
import { appendLine } from "@shared/files/append-line";
import { isRecord } from "@shared/values/is-record";

/** The entries of a chat, stored as one JSON line each. The file is read on first use. */
export class Timeline {
  readonly #file: string;
  #entries: TimelineEntry[] | undefined;
  /** The lines of entries that could not be written yet. */
  #unwritten: readonly string[] = [];

  constructor(file: string) {
    this.#file = file;
  }

  entries(): TimelineEntry[] {
    this.#entries ??= existsSync(this.#file) ? readFileSync(this.#file, "utf8").split("\n").flatMap(parseLine) : [];
    return this.#entries;
  }

  /**
   * Adds an entry. Throws if it cannot be written, for example because the disk is full. With `mayWait`, keeps it in
   * memory instead and writes it together with the next entry.
   */
  append(item: TimelineItem, { mayWait = false } = {}): TimelineEntry {
    const entry = { seq: (this.entries().at(-1)?.seq ?? 0) + 1, item };
    const lines = [...this.#unwritten, JSON.stringify(entry)];
    try {
      appendLine(this.#file, lines.join("\n"));
      this.#unwritten = [];
    } catch (error) {
      if (!mayWait) throw error;
      this.#unwritten = lines;
    }
    this.entries().push(entry);
    return entry;
  }

  /** Returns the agent's text since the last prompt. */
  lastReply(): string {
    const items = this.entries().map(({ item }) => item);
    return items
      .slice(items.findLastIndex(({ type }) => type === "user_message"))
      .map((item) => (item.type === "assistant_message" ? item.text : ""))
      .join("");
  }

  delete(): void {
    rmSync(this.#file, { force: true });
  }
}

function parseLine(line: string): TimelineEntry[] {
  try {
    const entry = JSON.parse(line);
    return isRecord(entry?.item) ? [entry] : [];
  } catch {
    return [];
  }
}
