import { existsSync } from "node:fs";
import { join } from "node:path";
import { reasonOf } from "@shared/errors/reason";
import { appendLine } from "@shared/files/append-line";
import { writeFileAtomically } from "@shared/files/atomic-write";
import type { z } from "zod";
import { linesOf } from "./lines";

/** Records by id, persisted in one file. Once `put` or `remove` has returned, the change survives a crash. */
export interface Collection<Value> {
  get(id: string): Value | undefined;
  values(): Value[];
  put(id: string, value: Value): void;
  remove(id: string): boolean;
  /** Removes the matching records and compacts the file, so that no earlier line holds removed data. */
  purge(isErased: (id: string, value: Value) => boolean): void;
}

/** Opens a collection in the platform's data folder; call it once for each name. */
export type OpenCollection = <Value>(name: string, schema: z.ZodType<Value>) => Collection<Value>;

const HISTORY_ALLOWED = 4_000_000;

/**
 * Opens a collection. Its file is an append-only log with one change per line, compacted when most of it is obsolete:
 * on opening, and after many writes. A line that a crash truncated or that fails the schema is left out and logged.
 * Compaction keeps the records that fail the schema, because another version of the app may be able to read them.
 */
export function openCollection<Value>(folder: string, name: string, schema: z.ZodType<Value>): Collection<Value> {
  const file = join(folder, `${name}.jsonl`);
  const records = new Map<string, Value>();
  /** The latest line of each record that fails the schema, by id. */
  const invalidLines = new Map<string, string>();
  let lineCount = 0;
  let unreadable = 0;
  for (const line of linesOf(file)) {
    lineCount++;
    if (line !== "" && !applyLine(line)) unreadable++;
  }
  if (unreadable > 0) console.warn(`[platform] ${unreadable} of ${lineCount} lines in ${file} can't be read`);
  /** The size of the file at its last compaction, and the size of the lines appended since then. */
  let written = 0;
  let added = 0;
  if (lineCount > (records.size + invalidLines.size) * 2 + 100) compact();

  return {
    get: (id) => records.get(id),
    values: () => [...records.values()],
    put(id, value) {
      append({ id, value });
      records.set(id, value);
      invalidLines.delete(id);
      if (added > written + HISTORY_ALLOWED) compact();
    },
    remove(id) {
      if (!records.has(id)) return false;
      append({ id });
      invalidLines.delete(id);
      return records.delete(id);
    },
    purge(isErased) {
      const erased = new Set([...records].flatMap(([id, value]) => (isErased(id, value) ? id : [])));
      invalidLines.clear(); // They may hold data that must be erased.
      // Write the file before changing the memory: if the write fails, the records still exist and can be purged again.
      if (existsSync(file)) rewrite(erased);
      for (const id of erased) records.delete(id);
    },
  };

  /** Applies one line of the log. Returns false if it is invalid. */
  function applyLine(line: string): boolean {
    try {
      const change = JSON.parse(line) as { id: string; value?: unknown };
      invalidLines.set(change.id, line); // deleted below if the schema accepts the value
      if (change.value === undefined) records.delete(change.id);
      else records.set(change.id, schema.parse(change.value));
      return invalidLines.delete(change.id);
    } catch {
      return false;
    }
  }

  function append(change: { id: string; value?: Value }): void {
    const line = JSON.stringify(change);
    appendLine(file, line);
    added += line.length;
  }

  /** Compacts the file if the disk has room for a second copy. Without it, the file is only longer than necessary. */
  function compact(): void {
    try {
      rewrite();
    } catch (error) {
      console.warn(`[platform] ${file} can't be compacted: ${reasonOf(error)}`);
      added = 0; // Tries again after as many writes.
    }
  }

  function rewrite(erased: ReadonlySet<string> = new Set()): void {
    // Write buffers instead of one joined string, which cannot exceed 512 MB.
    const lines = [...records].flatMap(([id, value]) =>
      erased.has(id) ? [] : Buffer.from(`${JSON.stringify({ id, value })}\n`),
    );
    const content = Buffer.concat([...lines, ...[...invalidLines.values()].map((line) => Buffer.from(`${line}\n`))]);
    writeFileAtomically(file, content);
    written = content.length;
    added = 0;
  }
}
