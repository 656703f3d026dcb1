/** Only users with routines need the cron library, so it loads with the first trigger that has an expression. */
let cron: typeof import("@shared/schedules/cron") | undefined;

/** Must have finished before `nextCronRunAt` is called. */
export async function loadCron(): Promise<void> {
  cron ??= await import("@shared/schedules/cron");
}

/** Null for an expression that is invalid or has no future runs. */
export function nextCronRunAt(expression: string, timeZone: string, after: number): number | null {
  if (!cron) throw new Error("The cron library has not loaded");
  try {
    const schedule = cron.parseCronSchedule({ type: "cron", expression, timeZone });
    return cron.cronRunsAfter(schedule, after, 1)[0] ?? null;
  } catch {
    return null;
  }
}
