import { mkdirSync } from "node:fs";
import { dirname } from "node:path";
import { appendLine } from "@shared/files/append-line";
import { writeFileAtomically } from "@shared/files/atomic-write";
import { readTextIfExists } from "@shared/files/read-text";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";

const entry = z.object({
  actionId: z.string(),
  thread: z.string(),
  method: z.string(),
  target: z.string().optional(),
  phase: z.enum(["started", "completed", "failed", "cancelled", "unknown"]),
  error: z.string().optional(),
  /** The time in milliseconds since the epoch. */
  at: z.number(),
});

export type LedgerEntry = z.infer<typeof entry>;

const MAX_ENTRIES = 1000;

/**
 * Records the start and end of actions on disk, so that a repeated action does not run twice, even after a crash of the
 * worker. It contains neither arguments nor output. Each line is one state; the last line of an action applies.
 */
export class Ledger {
  readonly #file: string;
  readonly #entries = new Map<string, LedgerEntry>();
  #lines = 0;

  /** Throws if the file cannot be read or written. */
  constructor(file: string) {
    this.#file = file;
    mkdirSync(dirname(file), { recursive: true });
    for (const line of readTextIfExists(file)?.split("\n") ?? []) {
      const { data } = entry.safeParse(tryParseJson(line));
      // An action that was running when the worker ended may or may not have had an effect.
      if (data) this.#storeEntry(data.phase === "started" ? { ...data, phase: "unknown" } : data);
    }
    this.#compact();
  }

  find(thread: string, actionId: string): LedgerEntry | undefined {
    return this.#entries.get(keyOf({ thread, actionId }));
  }

  /** Returns the latest actions of a thread, oldest first. */
  latest(thread: string, limit: number): readonly LedgerEntry[] {
    return [...this.#entries.values()].filter((one) => one.thread === thread).slice(-limit);
  }

  /** Throws if the file cannot be written, because an unrecorded action could run twice. */
  write(change: LedgerEntry): void {
    appendLine(this.#file, JSON.stringify(change));
    this.#storeEntry(change);
    if (++this.#lines > 3 * MAX_ENTRIES) this.#compact();
  }

  #storeEntry(change: LedgerEntry): void {
    this.#entries.set(keyOf(change), change);
    const [oldest] = this.#entries.keys();
    if (this.#entries.size > MAX_ENTRIES && oldest !== undefined) this.#entries.delete(oldest);
  }

  #compact(): void {
    writeFileAtomically(this.#file, [...this.#entries.values()].map((one) => `${JSON.stringify(one)}\n`).join(""));
    this.#lines = this.#entries.size;
  }
}

function keyOf({ thread, actionId }: { readonly thread: string; readonly actionId: string }): string {
  return JSON.stringify([thread, actionId]);
}
