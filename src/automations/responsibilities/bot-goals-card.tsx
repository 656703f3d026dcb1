import { CalendarClock, Check, Webhook } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import { isCheckInTitle } from "@/lib/routines/check-ins";
import { scheduleLabel } from "@/lib/routines/schedule-label";
import { useAppStore } from "@/store";
import { Button, Card } from "@/ui";
import { OnceRoutinesLoaded } from "../load-status";
import { GoalsCard } from "./goals-card";
import { OverviewNote, OverviewRow } from "./overview-rows";
import { routineStatusText } from "./routine-status-text";

export interface BotGoalsCardProps {
  readonly bot: Bot;
  readonly routines: readonly Routine[];
  readonly onOpenRoutines: () => void;
}

/**
 * A bot's goals, schedule and webhooks. Use the bot's id as the React key: the state of the form for a new goal belongs
 * to one bot.
 */
export function BotGoalsCard({ bot, routines, onOpenRoutines }: BotGoalsCardProps) {
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  const webhooks = useAppStore((state) => state.webhooks.filter(({ botId }) => botId === bot.id));
  const botRoutines = routines.filter(({ botId, target }) => botId === bot.id && target !== "room-goal");
  const scheduled = botRoutines.filter(({ name }) => !isCheckInTitle(name));
  return (
    <div className="grid items-start gap-4 lg:grid-cols-[1.3fr_1fr_1fr]">
      <GoalsCard bot={bot} routines={botRoutines} />
      <Card
        icon={<CalendarClock />}
        title={translate("responsibilities.scheduled.title")}
        hint={translate("responsibilities.scheduled.hint")}
        action={
          <Button variant="plain" className="-mx-2.5" onClick={onOpenRoutines}>
            {translate("responsibilities.scheduled.open")}
          </Button>
        }
      >
        {scheduled.length === 0 && (
          <OnceRoutinesLoaded>
            <OverviewNote>{translate("responsibilities.scheduled.empty")}</OverviewNote>
          </OnceRoutinesLoaded>
        )}
        <ul>
          {scheduled.map((routine) => (
            <OverviewRow
              key={routine.id}
              title={routine.name}
              detail={[scheduleLabel(routine.schedule), routineStatusText(routine)].filter(Boolean).join(" · ")}
              trailing={<LatestRun run={lastScheduledRun(routine.id, runs)} />}
            />
          ))}
        </ul>
      </Card>
      <Card
        icon={<Webhook />}
        title={translate("responsibilities.webhooks.title")}
        hint={translate("responsibilities.webhooks.hint")}
      >
        {webhooks.length === 0 && (
          <OnceRoutinesLoaded>
            <OverviewNote>{translate("responsibilities.webhooks.empty")}</OverviewNote>
          </OnceRoutinesLoaded>
        )}
        <ul>
          {webhooks.map(({ id, name, enabled }) => (
            <OverviewRow
              key={id}
              title={name}
              detail={translate(enabled ? "responsibilities.webhooks.listening" : "responsibilities.webhooks.paused")}
            />
          ))}
        </ul>
      </Card>
    </div>
  );
}

function LatestRun({ run }: { readonly run: RoutineRun | undefined }) {
  if (!run) return null;
  if (run.status === "completed") return <Check aria-label="completed" role="img" className="text-success" />;
  const hasFailed = run.status === "failed" || run.status === "missed";
  return <span className={hasFailed ? "text-danger text-sm" : "text-ink-secondary text-sm"}>{run.status}</span>;
}

/** The most recent scheduled run of a routine. */
function lastScheduledRun(routineId: string, runs: readonly RoutineRun[]): RoutineRun | undefined {
  let last: RoutineRun | undefined;
  for (const run of runs) {
    if (run.routineId === routineId && (!last || run.scheduledFor > last.scheduledFor)) last = run;
  }
  return last;
}
