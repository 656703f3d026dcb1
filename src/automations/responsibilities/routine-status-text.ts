import { translate } from "@/lib/language/translate";
import type { Routine } from "@/lib/records/routine";
import { shortDateTime } from "@/lib/time/recency";

/** Describes when the routine runs next, or that it is paused. Empty for an active routine without a next run. */
export function routineStatusText({ enabled, nextRunAt }: Routine): string {
  if (!enabled) return translate("responsibilities.paused");
  return nextRunAt === null ? "" : translate("responsibilities.nextRun", { when: shortDateTime(nextRunAt) });
}
