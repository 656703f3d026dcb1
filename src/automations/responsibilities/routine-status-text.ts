import { translate } from "@/lib/language/translate";
import type { Routine } from "@/lib/records/routine";
import { shortDateTime } from "@/lib/time/recency";

/** The next run, or that the routine is paused; empty if it is active without a next run. */
export function routineStatusText({ enabled, nextRunAt }: Routine): string {
  if (!enabled) return translate("responsibilities.paused");
  return nextRunAt === null ? "" : translate("responsibilities.nextRun", { when: shortDateTime(nextRunAt) });
}
