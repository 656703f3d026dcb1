import { redactSecrets } from "@/inspector/redact-secrets";
import type { Benchmark } from "./benchmark";

const SMALL = 100_000;
const LARGE = 1_000_000;
const ROUNDS = 20;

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
    ratioOf(piece); // Warm-up: the large texts also make the heap grow, which happens once.
    return ratioOf(piece);
  },
}));

/**
 * Alternates between the two lengths, so that a change of the machine's load affects both. Both get the same amount of
 * text in all, and so as much garbage collection.
 */
function ratioOf(piece: string): number {
  let large = 0;
  let small = 0;
  for (let round = 0; round < ROUNDS; round++) {
    large += timeOf(piece, LARGE);
    for (let length = 0; length < LARGE; length += SMALL) small += timeOf(piece, SMALL);
  }
  return (large / small) * (LARGE / SMALL);
}

let textCount = 0;

/** The processor time in microseconds. */
function timeOf(piece: string, length: number): number {
  // A text of its own for each run, because the engine caches the matches of a text that it has seen. `search` makes
  // the engine join the pieces of the text, which is not part of the masking.
  const text = `${textCount++} password${piece.repeat(length / piece.length)}`;
  text.search("\0");
  const startedAt = process.cpuUsage();
  redactSecrets(text);
  const { user, system } = process.cpuUsage(startedAt);
  return user + system;
}
