import { existsSync, readFileSync, rmSync } from "node:fs";
import type { TimelineEntry, TimelineItem } from "@shared/code/daemon-protocol";
import { appendLine } from "@shared/files/append-line";

/** The entries of a chat, stored as one JSON line each. The file is read on first use. */
export class Timeline {
  readonly #file: string;
  #entries: TimelineEntry[] | undefined;

  constructor(file: string) {
    this.#file = file;
  }

  entries(): TimelineEntry[] {
    this.#entries ??= existsSync(this.#file) ? readFileSync(this.#file, "utf8").split("\n").flatMap(parseLine) : [];
    return this.#entries;
  }

  append(item: TimelineItem): TimelineEntry {
    const entry = { seq: (this.entries().at(-1)?.seq ?? 0) + 1, item };
    appendLine(this.#file, JSON.stringify(entry));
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
    return [JSON.parse(line)];
  } catch {
    return [];
  }
}
