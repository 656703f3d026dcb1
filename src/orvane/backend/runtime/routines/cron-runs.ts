/**
 * The cron library. It loads with the first trigger that has a cron expression, because only users with routines need
 * it.
 */
let cron: typeof import("@shared/schedules/cron") | undefined;

/** Loads the cron library. Await this before calling `nextCronRunAt`. */
export async function loadCronModule(): Promise<void> {
  cron ??= await import("@shared/schedules/cron");
}

/** The time of the next run; null if the expression is invalid or has no future runs. */
export function nextCronRunAt(expression: string, timeZone: string, after: number): number | null {
  if (!cron) throw new Error("The cron library has not loaded");
  try {
    const schedule = cron.parseCronSchedule({ type: "cron", expression, timeZone });
    return cron.cronRunsAfter(schedule, after, 1)[0] ?? null;
  } catch {
    return null;
  }
}
