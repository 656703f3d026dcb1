import { type CronSchedule, previewCronRuns } from "@shared/schedules/cron";
import { useMemo } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import { PREVIEWED_RUNS } from "./cron-form";

export interface NextRunsPreviewProps {
  readonly runs: readonly number[];
  readonly timeZone: string;
  readonly paused?: boolean;
}

export function NextRunsPreview({ runs, timeZone, paused = false }: NextRunsPreviewProps) {
  if (runs.length === 0) return null;
  const format = new Intl.DateTimeFormat(currentLanguage(), {
    weekday: "short",
    year: "numeric",
    month: "short",
    day: "numeric",
    hour: "numeric",
    minute: "2-digit",
    timeZone,
  });
  const title = translate(paused ? "schedule.pausedPreview" : "schedule.nextRuns");
  return (
    <section aria-label={title} className="rounded-md bg-inset px-3 py-2 text-ink-secondary text-sm">
      <h3 className="font-medium">
        {title} · {timeZone}
      </h3>
      <ul className="my-1 text-ink">
        {runs.map((run) => (
          <li key={run}>
            <time dateTime={new Date(run).toISOString()} className="fact">
              {format.format(run)}
            </time>
          </li>
        ))}
      </ul>
      <p>{translate("schedule.clockChanges")}</p>
    </section>
  );
}

/** The next runs of a stored schedule. */
export function CronSchedulePreview({
  schedule,
  paused,
}: {
  readonly schedule: CronSchedule;
  readonly paused: boolean;
}) {
  const runs = useMemo(() => nextRuns(schedule), [schedule]);
  return <NextRunsPreview runs={runs} timeZone={schedule.timeZone} paused={paused} />;
}

function nextRuns(schedule: CronSchedule): readonly number[] {
  try {
    return previewCronRuns(schedule, Date.now(), PREVIEWED_RUNS);
  } catch {
    return [];
  }
}
