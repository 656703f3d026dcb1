import { redactSecrets } from "@shared/values/redact-secrets";
import type { Benchmark } from "./benchmark";

const SMALL = 100_000;
const LARGE = 1_000_000;
const ROUNDS = 20;

/**
 * Texts for which a pattern would take quadratic time if it scanned the same characters again from each possible start.
 */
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
    ratioOf(piece); // Warm-up run, which also makes the heap grow to its final size.
    return ratioOf(piece);
  },
}));

/**
 * Returns the ratio of the times for long and short texts. Alternates between the two lengths, so that changes of the
 * machine's load affect both. Both process the same total amount of text, which causes the same amount of garbage
 * collection.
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

/** Returns the processor time in microseconds. */
function timeOf(piece: string, length: number): number {
  // Use a different text for each run, because the engine caches matches. Calling `search` first makes the engine
  // flatten the string, which is not part of the redaction.
  const text = `${textCount++} password${piece.repeat(length / piece.length)}`;
  text.search("\0");
  const startedAt = process.cpuUsage();
  redactSecrets(text);
  const { user, system } = process.cpuUsage(startedAt);
  return user + system;
}
