/**
 * A performance check. It measures a size, a count, or the ratio of two timings from the same run: large against small,
 * or ours against the plain alternative. Absolute times would only measure the machine.
 */
export interface Benchmark {
  readonly name: string;
  /** The highest result with which the benchmark passes. */
  readonly limit: number;
  measure(): Promise<number>;
}

export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
