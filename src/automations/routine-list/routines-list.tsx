import { ScrollText } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import {
  latestRunOf,
  nextRunLabel,
  runStatusLabel,
  runStatusTone,
  scheduleStateLabel,
} from "@/lib/routines/run-status";
import { describeRoutineSchedule } from "@/lib/schedules/describe";
import { shortDateTime } from "@/lib/time/recency";
import { Button, CardList, StatusTag } from "@/ui";
import { TONE_TEXT } from "@/ui/tone";
import { LoadStatus, type LoadStatusProps } from "../load-status";
import { sortRoutines } from "./sort-routines";

export interface RoutinesListProps extends LoadStatusProps {
  readonly routines: readonly Routine[];
  readonly runs: readonly RoutineRun[];
  /** If given, each schedule is preceded by the name of its bot. */
  readonly bots?: readonly Bot[];
  readonly onOpen: (routine: Routine) => void;
  readonly onLogs: (routine: Routine) => void;
}

export function RoutinesList({ routines, runs, bots, loading, error, onOpen, onLogs }: RoutinesListProps) {
  const isEmpty = routines.length === 0 && !loading && !error;
  return (
    <section aria-label={translate("routines.list")} className="@container flex flex-col gap-3">
      <LoadStatus loading={loading} error={error} />
      {isEmpty && <p className="py-6 text-center text-ink-secondary">{translate("routines.empty")}</p>}
      {routines.length > 0 && (
        <CardList>
          {sortRoutines(routines).map((routine) => (
            <li key={routine.id}>
              <RoutineRow
                routine={routine}
                latest={latestRunOf(routine.id, runs)}
                botName={bots?.find(({ id }) => id === routine.botId)?.name}
                onOpen={() => onOpen(routine)}
                onLogs={() => onLogs(routine)}
              />
            </li>
          ))}
        </CardList>
      )}
    </section>
  );
}

interface RoutineRowProps {
  readonly routine: Routine;
  readonly latest: RoutineRun | undefined;
  readonly botName: string | undefined;
  readonly onOpen: () => void;
  readonly onLogs: () => void;
}

function RoutineRow({ routine, latest, botName, onOpen, onLogs }: RoutineRowProps) {
  const { name, enabled, nextRunAt, schedule, failureStreak = 0, skippedRuns = 0, lastSkippedAt } = routine;
  const state = scheduleStateLabel(routine);
  const next = nextRunLabel(routine);
  const result = latest?.attention || latest?.error || latest?.output;
  return (
    <article aria-label={name} className="flex flex-col gap-1.5 p-3">
      <div className="grid grid-cols-[minmax(0,1fr)_auto] items-start gap-x-4 gap-y-2 @min-[40rem]:grid-cols-[minmax(0,1fr)_10rem_10rem_auto]">
        <button
          type="button"
          className="-m-1.5 col-span-full min-w-0 rounded-md p-1.5 text-start transition-colors hover:bg-raised @min-[40rem]:col-span-1"
          onClick={onOpen}
        >
          <span className="block truncate font-medium">{name}</span>
          <span className="block truncate text-ink-secondary text-sm">
            {botName && `${botName} · `}
            {describeRoutineSchedule(schedule)}
          </span>
        </button>
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-sm @min-[40rem]:flex-col @min-[40rem]:items-start">
          <StatusTag tone={enabled && nextRunAt ? "accent" : undefined}>{state}</StatusTag>
          {next !== state && <span className="text-ink-secondary">{next}</span>}
        </div>
        <div className="row-start-3 text-sm @min-[40rem]:row-start-auto">
          <LatestRun run={latest} />
        </div>
        <Button
          icon={<ScrollText />}
          aria-label={translate("routines.logsFor", { name })}
          className="row-start-3 @min-[40rem]:row-start-auto"
          onClick={onLogs}
        >
          {translate("routines.logs")}
        </Button>
      </div>
      {result && (
        <p
          className={`wrap-anywhere line-clamp-2 whitespace-pre-line text-sm ${TONE_TEXT[latest?.error ? "danger" : "secondary"]}`}
        >
          {result}
        </p>
      )}
      {failureStreak > 0 && (
        <p className="text-danger text-sm">{translate("routines.failureStreak", { count: failureStreak })}</p>
      )}
      {skippedRuns > 0 && (
        <p className="text-ink-secondary text-sm">
          {translate("routines.skippedRuns", { count: skippedRuns })}
          {lastSkippedAt && ` · ${translate("routines.lastSkipped", { date: shortDateTime(lastSkippedAt) })}`}
        </p>
      )}
    </article>
  );
}

function LatestRun({ run }: { readonly run: RoutineRun | undefined }) {
  if (!run) return <span className="text-ink-secondary">{translate("routines.neverRun")}</span>;
  return (
    <>
      <span className={`block font-medium ${TONE_TEXT[runStatusTone(run)]}`}>
        {translate("routines.latestRun", { status: runStatusLabel(run) })}
      </span>
      <span className="block text-ink-secondary">
        {shortDateTime(run.finishedAt ?? run.startedAt ?? run.scheduledFor)}
      </span>
    </>
  );
}
