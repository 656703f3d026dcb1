import { redactSecrets } from "@/inspector/redact-secrets";
import { type Benchmark, median } from "./benchmark";

const RUNS = 5;
const SMALL = 100_000;
const LARGE = 1_000_000;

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
    const [small, large] = [SMALL, LARGE].map((length) => `password${piece.repeat(length / piece.length)}`);
    timeOf(small ?? ""); // warm-up
    return timeOf(large ?? "") / timeOf(small ?? "");
  },
}));

function timeOf(text: string): number {
  const times = Array.from({ length: RUNS }, () => {
    const startedAt = performance.now();
    redactSecrets(text);
    return performance.now() - startedAt;
  });
  return median(times);
}
