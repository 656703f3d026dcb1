import { redactSecrets } from "@/inspector/redact-secrets";
import type { Benchmark } from "./benchmark";

const SMALL = 100_000;
const LARGE = 1_000_000;
const RUNS = 20;
const SMALL_RUNS = (RUNS * LARGE) / SMALL;

/** Texts that would take quadratic time with patterns that scan the same characters again from each possible start. */
const TEXTS: Readonly<Record<string, string>> = {
  "ordinary output": "GET /items?page=2 200 12ms token=0123456789abcdef from 10.0.0.1\n",
  "one long word": "a",
  "one long word of key prefixes": "eyJ",
  "one long word of dashes": "-",
  "thousands of unclosed key blocks": "-----BEGIN RSA PRIVATE KEY-----\nAAAA\n",
  "thousands of unfinished assignments": 'token="',
  "thousands of unfinished addresses": "http://ann:",
  "one long gap after a name": " ",
};

export const benchmarks: readonly Benchmark[] = Object.entries(TEXTS).map(([name, piece]) => ({
  name: `masking secrets in 1 MB against 100 KB: ${name}`,
  limit: 12,
  async measure() {
    // Warm-up with both lengths: the large texts also make the heap grow, which happens once.
    for (const length of [SMALL, LARGE]) timeOf(piece, length, RUNS);
    return timeOf(piece, LARGE, RUNS) / timeOf(piece, SMALL, SMALL_RUNS);
  },
}));

/** The average processor time. Both lengths get the same amount of text in all, and so as much garbage collection. */
function timeOf(piece: string, length: number, runs: number): number {
  let spent = 0;
  for (let run = 0; run < runs; run++) {
    // A text of its own for each run, because the engine caches the matches of a text that it has seen. `search` makes
    // the engine join the pieces of the text, which is not part of the masking.
    const text = `${run} password${piece.repeat(length / piece.length)}`;
    text.search("\0");
    const startedAt = process.cpuUsage();
    redactSecrets(text);
    const { user, system } = process.cpuUsage(startedAt);
    spent += user + system;
  }
  return spent / runs;
}
