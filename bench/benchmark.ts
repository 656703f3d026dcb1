/**
 * One thing that must stay fast, as a ratio of two times taken in the same run: long against short, or ours against the
 * plain alternative. Seconds would only tell how fast the machine is.
 */
export interface Benchmark {
  readonly name: string;
  /** The largest ratio that is still good. */
  readonly limit: number;
  measure(): Promise<number>;
}

export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
