import { CalendarClock } from "lucide-react";
import { Suspense, useState } from "react";
import { RoutineEditorDialog } from "@/automations";
import { continueSentence, translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import { isActiveRun } from "@/lib/routines/run-status";
import { useAppStore, useDispatch } from "@/store";
import { Badge, Button, SettingsCard, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { hasBoxAgent } from "../check/engine-gates";
import { describeScheduleShort, nextRunText } from "./schedule-text";

const SHOWN_ROUTINES = 3;
const ROW = "flex w-full items-center gap-2.5 rounded-md px-2 py-1.5 text-start transition-colors hover:bg-raised";

/** The bot's next routines and its running ones, with a button that creates one. */
export function ScheduledTasks({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const routines = useAppStore((state) => state.routines.filter(({ botId }) => botId === bot.id));
  const run = useAppStore(({ routineRuns }) => routineRuns.find((each) => each.botId === bot.id && isActiveRun(each)));
  const runsInCloud = useAppStore(({ config, instances }) => config?.box.configured === true && hasBoxAgent(instances));
  const [isCreating, setCreating] = useState(false);
  const showRoutines = () => dispatch({ type: "showRoutines" });
  return (
    <SettingsCard
      title={
        <span className="flex items-center gap-2">
          <CalendarClock className="text-ink-secondary" /> {translate("computer.scheduled.title")}
          {routines.length > 0 && <Badge>{routines.length}</Badge>}
        </span>
      }
    >
      {run && (
        <button type="button" className={ROW} onClick={showRoutines}>
          <Spinner className={run.status === "queued" ? "animate-none" : undefined} />
          <span className="min-w-0 truncate">
            {run.routineName} · {runStatusText(run)}
          </span>
        </button>
      )}
      {routines
        .toSorted(byNextRun)
        .slice(0, SHOWN_ROUTINES)
        .map((routine) => (
          <button key={routine.id} type="button" className={ROW} onClick={showRoutines}>
            <span
              className={classNames(
                "size-1.5 flex-none rounded-full",
                routine.enabled ? "bg-success" : "bg-ink-tertiary",
              )}
            />
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium">{routine.name}</span>
              <span className="block truncate text-ink-secondary text-sm">
                {describeScheduleShort(routine)}
                {routine.runOn === "cloud" && ` · ${translate("computer.routines.runsOnVm")}`}
              </span>
            </span>
            <span className="flex-none text-ink-secondary text-sm">{nextRunText(routine.nextRunAt)}</span>
          </button>
        ))}
      <div className="mt-2 flex gap-2">
        <Button onClick={() => setCreating(true)}>{translate("computer.routines.create")}</Button>
        <Button variant="plain" title={translate("computer.routines.openTitle")} onClick={showRoutines}>
          {translate("computer.routines.schedules")}
        </Button>
      </div>
      <Suspense>
        {isCreating && (
          <RoutineEditorDialog
            bots={[bot]}
            lockedBotId={bot.id}
            defaultRunOn={runsInCloud ? "cloud" : "nibb"}
            onClose={() => setCreating(false)}
          />
        )}
      </Suspense>
    </SettingsCard>
  );
}

/** Compares routines: enabled ones first, then by next run; those without a next run are last. */
function byNextRun(one: Routine, other: Routine): number {
  const timeOf = ({ nextRunAt }: Routine) => nextRunAt ?? Number.MAX_SAFE_INTEGER;
  return Number(other.enabled) - Number(one.enabled) || timeOf(one) - timeOf(other);
}

function runStatusText({ status }: RoutineRun): string {
  if (status === "waiting") return translate("computer.routines.needsYou");
  return continueSentence(translate(status === "queued" ? "computer.runStatus.queued" : "computer.runStatus.running"));
}
