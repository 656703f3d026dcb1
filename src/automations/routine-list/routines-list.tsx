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
import { BotAvatar } from "@/mascot";
import { Button, CardList, StatusTag } from "@/ui";
import { classNames } from "@/ui/class-names";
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
                bot={bots?.find(({ id }) => id === routine.botId)}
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
  readonly bot: Bot | undefined;
  readonly onOpen: () => void;
  readonly onLogs: () => void;
}

/**
 * The row of one routine. In a narrow list it only says when the routine runs next; pressing the row opens the details.
 */
function RoutineRow({ routine, latest, bot, onOpen, onLogs }: RoutineRowProps) {
  const { name, schedule, failureStreak = 0, skippedRuns = 0, lastSkippedAt } = routine;
  const state = scheduleStateLabel(routine);
  const next = nextRunLabel(routine);
  const result = latest?.attention || latest?.error || latest?.output;
  return (
    // The lines below the first one are aligned with the routine's name.
    <article aria-label={name} className={classNames("flex flex-col gap-1.5 p-3", bot && "[&>p]:ps-10")}>
      <div className="flex items-center gap-4 @min-[40rem]:items-start">
        <button
          type="button"
          className="-m-1.5 flex min-w-0 flex-1 items-center gap-3 rounded-md p-1.5 text-start transition-colors hover:bg-raised"
          onClick={onOpen}
        >
          {bot && <BotAvatar bot={bot} size={28} animated={false} label="" />}
          <span className="min-w-0 flex-1">
            <span className="block truncate font-medium">{name}</span>
            <span className="block truncate text-ink-secondary text-sm">
              <span className="@max-[40rem]:hidden">
                {bot && `${bot.name} · `}
                {describeRoutineSchedule(schedule)}
              </span>
              <span className="@min-[40rem]:hidden">{next}</span>
            </span>
          </span>
        </button>
        <div className="flex w-40 flex-none flex-col items-start gap-1 text-sm @max-[40rem]:hidden">
          <StatusTag>{state}</StatusTag>
          {next !== state && <span className="text-ink-secondary">{next}</span>}
        </div>
        <div className="w-40 flex-none text-sm @max-[40rem]:hidden">
          <LatestRun run={latest} />
        </div>
        <Button
          variant="plain"
          icon={<ScrollText />}
          aria-label={translate("routines.logsFor", { name })}
          onClick={onLogs}
        >
          <span className="@max-[40rem]:hidden">{translate("routines.logs")}</span>
        </Button>
      </div>
      {result && (
        <p
          className={classNames(
            "wrap-anywhere line-clamp-2 whitespace-pre-line text-sm",
            TONE_TEXT[latest?.error ? "danger" : "secondary"],
            !latest?.error && "@max-[40rem]:hidden",
          )}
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
