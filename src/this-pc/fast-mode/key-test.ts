import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { z } from "zod";

const keyTest = z.discriminatedUnion("ok", [
  /** `ms` is the time that the model router took to respond. */
  z.object({ ok: z.literal(true), ms: z.number() }),
  z.object({ ok: z.literal(false), error: z.string() }),
]);

export type KeyTest = z.infer<typeof keyTest>;

export function parseKeyTest(response: unknown): KeyTest {
  return keyTest.safeParse(response).data ?? { ok: false, error: "The key could not be tested." };
}

export function keyTestText(result: KeyTest): string {
  return result.ok ? `✓ Works: answered in ${(result.ms / 1000).toFixed(1)}s` : result.error;
}

/** Whether a key that failed its test may still be good, as when the router could not be reached. */
export function mayKeyBeGood(result: KeyTest): boolean {
  return !result.ok && !/rejected|credits|look like/i.test(result.error);
}

export function usageLines({ runs, steps, seconds, cost, last }: LocalComputerStatus["fast"]["usage"]): string {
  const total = `This session: ${runs} ${runs === 1 ? "run" : "runs"} · ${steps} steps · ${Math.round(seconds)}s · ${formatFastModeCost(cost)}`;
  if (!last) return total;
  return `${total}\nLast: ${last.status.replace("_", " ")} in ${last.steps} steps, ${last.seconds}s`;
}

/** Formats US dollars, with more decimals the smaller the amount is. */
export function formatFastModeCost(dollars: number | undefined): string {
  if (!dollars) return "$0";
  return `$${dollars.toFixed(dollars < 0.01 ? 4 : dollars < 1 ? 3 : 2)}`;
}
