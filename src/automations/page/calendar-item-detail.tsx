import { Pause, Play, Trash2 } from "lucide-react";
import { type ReactNode, Suspense, useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import { runStatusLabel } from "@/lib/routines/run-status";
import { describeRoutineSchedule, durationLabel, longDateLabel } from "@/lib/schedules/describe";
import { formatClockTime } from "@/lib/time/clock-time";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch, useStore } from "@/store";
import { Banner, Button, IconButton, ModalShell, Spinner, useFocusAfterAction } from "@/ui";
import type { CalendarItem } from "../calendar/calendar-item";
import { CALL_COLOR, eventTitle, goalGroup } from "../calendar/event-appearance";
import { AttachmentChips } from "../editor/attachment-chips";
import { CronSchedulePreview } from "../editor/next-runs-preview";
import { EventDialog } from "../event-dialog";
import { isStoppableRun, resolveStartedRun } from "./started-run";

const JoinCall = lazy(async () => ({ default: (await import("./join-call")).JoinCall }));

const RUNNING_RUN_POLL_MS = 15_000;

export interface CalendarItemDetailProps {
  /** Must hold the current records of its routine, run or call. */
  readonly item: CalendarItem;
  readonly bots: readonly Bot[];
  readonly onClose: () => void;
  readonly onEdit: () => void;
  /** Called with the id of a deleted call. */
  readonly onCallChanged: (callId: string) => void;
  readonly onOpenRoom: (id: string) => void;
}

/**
 * Everything about a routine, one of its runs or a call, with the actions on it. Use the item's id as the React key:
 * the state holds the run that the user has started for this item.
 */
export function CalendarItemDetail(props: CalendarItemDetailProps) {
  const { item, bots, onClose, onEdit, onCallChanged, onOpenRoom } = props;
  const dispatch = useDispatch();
  const { selectThread, runRoutine } = useStore();
  const groups = useAppStore((state) => state.groups);
  const [run, showStartedRun] = useShownRun(item);
  const request = useAction({ title: eventTitle(item) });
  useFocusAfterAction(request.isRunning);
  const [isDeleting, setDeleting] = useState(false);
  useRoutinePolling(run);

  const call = item.kind === "call" ? item.call : undefined;
  const routine = item.kind === "routine" ? item.routine : null;
  const goal = item.kind === "routine" ? goalGroup({ ...item, run: run ?? item.run }, groups) : undefined;
  const botIds = call?.botIds ?? [run?.botId ?? routine?.botId];
  const people = bots.filter(({ id }) => botIds.includes(id));
  const owner = goal ? groups.find(({ id }) => id === goal.id) : people[0];
  const title = eventTitle(item);
  const text = call?.description ?? run?.prompt ?? routine?.prompt ?? "";
  const attachments = call?.attachments ?? run?.attachments ?? routine?.attachments ?? [];
  const isStarting = request.isRunning && request.name === "start";

  const executionThreadId = run?.executionThreadId ?? run?.threadId;
  const canOpenThread = owner && hasThread(owner, executionThreadId);
  const resultsSource = run ?? routine;
  const resultsThreadId = resultsSource?.resultsThreadId ?? resultsSource?.sourceThreadId;
  const canOpenResults = [...bots, ...groups].some((candidate) => hasThread(candidate, resultsThreadId));

  const runAndClose = (act: () => void) => () => {
    act();
    onClose();
  };
  const openThread = (threadId: string | undefined) =>
    runAndClose(() => threadId && selectThread({ botId: botIds[0], threadId }));

  function startRoutine(routineId: string) {
    const runNow = async () => {
      showStartedRun(null);
      showStartedRun(await runRoutine(routineId));
    };
    return request.run(runNow, undefined, { name: "start" });
  }
  function stopRun(stopped: RoutineRun) {
    return sendChange("POST", `/api/routine-runs/${encodeURIComponent(stopped.id)}/cancel`, {
      threadId: stopped.threadId,
      run: stopped,
    });
  }
  function sendChange(method: string, path: string, json: object) {
    return request.run(async () => {
      const response = await fetchLocalApi<{ routine?: Routine; run?: RoutineRun | null }>(path, { method, json });
      if (response.routine) dispatch({ type: "routinePatched", routine: response.routine });
      if (response.run) dispatch({ type: "routineRunPatched", run: response.run });
    });
  }
  function deleteItem() {
    setDeleting(false);
    if (routine) {
      dispatch({ type: "deleteRoutine", routineId: routine.id });
      onClose();
    } else if (call) {
      void request.run(async () => {
        await fetchLocalApi(`/api/calendar-calls/${encodeURIComponent(call.id)}`, { method: "DELETE" });
        onCallChanged(call.id);
      }, onClose);
    }
  }

  return (
    <EventDialog
      label={translate("routines.event.details")}
      className="max-w-130"
      onClose={onClose}
      error={request.error}
      title={
        <span className="flex items-center gap-2.5">
          <span
            aria-hidden="true"
            className="size-3 flex-none rounded-xs bg-accent"
            style={call && { background: CALL_COLOR }}
          />
          <span className="wrap-anywhere min-w-0">{title}</span>
        </span>
      }
      subtitle={<When item={item} />}
      footer={
        <>
          {call && (
            <Suspense fallback={null}>
              <JoinCall call={call} onOpenRoom={onOpenRoom} isBusy={request.isRunning} request={request.run} />
            </Suspense>
          )}
          {goal?.id && !executionThreadId && (
            <Button onClick={runAndClose(() => goal.id && onOpenRoom(goal.id))}>Open group</Button>
          )}
          {routine && (
            <Button
              variant="accent"
              busy={isStarting}
              disabled={request.isRunning}
              onClick={() => startRoutine(routine.id)}
            >
              {translate(isStarting ? "routines.event.starting" : "routines.event.runNow")}
            </Button>
          )}
          {canOpenThread && (
            <Button onClick={openThread(executionThreadId)}>
              {goal ? "Open group thread" : translate("routines.event.openThread")}
            </Button>
          )}
          {canOpenResults && (
            <Button onClick={openThread(resultsThreadId)}>{translate("routines.results.open")}</Button>
          )}
          {routine && (
            <Button
              onClick={runAndClose(() =>
                dispatch({ type: "showRoutines", section: "logs", routineId: routine.id, botId: routine.botId }),
              )}
            >
              {translate("routines.logs")}
            </Button>
          )}
          {run && isStoppableRun(run) && (
            <Button disabled={request.isRunning} onClick={() => stopRun(run)}>
              {translate("routines.event.stop")}
            </Button>
          )}
          {(routine || call) && (
            <span className="ml-auto flex items-center gap-1">
              <Button onClick={onEdit}>{translate("routines.event.editShort")}</Button>
              {routine && (
                <IconButton
                  icon={routine.enabled ? <Pause /> : <Play />}
                  label={translate(routine.enabled ? "routines.event.pause" : "routines.event.resume")}
                  disabled={request.isRunning}
                  onClick={() =>
                    sendChange("PATCH", `/api/routines/${encodeURIComponent(routine.id)}`, {
                      enabled: !routine.enabled,
                    })
                  }
                />
              )}
              <IconButton
                icon={<Trash2 />}
                label={translate("routines.event.delete")}
                onClick={() => setDeleting(true)}
              />
            </span>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-4">
        {routine?.schedule.type === "cron" && (
          <CronSchedulePreview schedule={routine.schedule} paused={!routine.enabled} />
        )}
        <Fact label={peopleLabel(item, goal !== undefined)}>
          <span className="flex flex-wrap gap-1.5">
            {people.map((bot) => (
              <span key={bot.id} className="flex items-center gap-1.5 rounded-full bg-raised py-0.5 pr-3 pl-1">
                <BotAvatar bot={bot} size={26} animated={false} label="" />
                {bot.name}
              </span>
            ))}
          </span>
        </Fact>
        {goal && <Fact label="Team goal group">{goal.id ? goal.name : "Group unavailable"}</Fact>}
        {text && <p className="wrap-anywhere whitespace-pre-wrap">{text}</p>}
        <AttachmentChips attachments={attachments} />
        {call && attachments.length > 0 && (
          <p className="text-ink-secondary text-sm">
            {call.botIds.length > 1
              ? "These references will be shared in the group when the event starts."
              : "These references stay with the event and are available when you join the group."}
          </p>
        )}
        {!call && <Fact label={translate("routines.event.limit")}>{runLimit((run ?? routine)?.timeoutMinutes)}</Fact>}
        {run && <RunStatusBox run={run} />}
      </div>
      <ModalShell
        open={isDeleting}
        title={translate("routines.event.deleteTitle", { name: title })}
        body={call ? "The call is removed from the calendar." : translate("routines.event.deleteBody")}
        confirmLabel={translate("routines.event.delete")}
        onCancel={() => setDeleting(false)}
        onConfirm={deleteItem}
      />
    </EventDialog>
  );
}

/** The item's run or, if the user has started the routine from here, the run that this started. */
function useShownRun(item: CalendarItem) {
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  /** The run that the user has started from here. Null while the start is pending and after it failed. */
  const [started, setStarted] = useState<RoutineRun | null>();
  const ownRun = item.kind === "routine" ? item.run : null;
  const run = started === undefined ? ownRun : started && resolveStartedRun(started, runs);
  return [run, setStarted] as const;
}

/** Reloads the routines while a run is running, because the platform does not report every change by itself. */
function useRoutinePolling(run: RoutineRun | null): void {
  const { refreshRoutines } = useStore();
  const isRunning = run?.status === "running" && isStoppableRun(run);
  useEffect(() => {
    return isRunning ? pollWhileVisible(refreshRoutines, RUNNING_RUN_POLL_MS) : undefined;
  }, [isRunning, refreshRoutines]);
}

function When({ item }: { readonly item: CalendarItem }) {
  const { at, durationMinutes } = item;
  const schedule = item.kind === "call" ? item.call.schedule : item.routine?.schedule;
  // A paused routine has no next run, so its item's time is only the default of the editor.
  const isPaused = item.kind === "routine" && !item.run && item.routine?.enabled === false;
  return (
    <div className="mt-1 text-ink-secondary">
      <p>
        {isPaused ? translate("routines.pausedSchedule") : `${longDateLabel(at)} · ${formatClockTime(at)}`}
        {item.kind === "call" && ` – ${formatClockTime(at + durationMinutes * 60_000)}`}
      </p>
      {schedule && <p>{describeRoutineSchedule(schedule)}</p>}
    </div>
  );
}

function Fact({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div>
      <p className="mb-1 text-ink-secondary text-sm">{label}</p>
      {children}
    </div>
  );
}

function RunStatusBox({ run }: { readonly run: RoutineRun }) {
  const attention = run.attention ?? (run.status === "waiting" && translate("routines.event.waiting"));
  return (
    <>
      <div role="status" className="rounded-lg bg-inset px-3 py-2.5">
        <p className="flex items-center gap-2 font-medium">
          {run.status === "running" && <Spinner />}
          {runStatusLabel(run)}
        </p>
        {run.output && <p className="wrap-anywhere mt-1 whitespace-pre-wrap text-ink-secondary">{run.output}</p>}
        {run.error && <p className="wrap-anywhere mt-1 whitespace-pre-wrap text-danger">{run.error}</p>}
      </div>
      {attention && <Banner tone="warning">{attention}</Banner>}
    </>
  );
}

function peopleLabel(item: CalendarItem, isGoal: boolean): string {
  if (item.kind === "call") return "Bots invited";
  return isGoal ? "Lead coordinator" : translate("routines.event.assigned");
}

function runLimit(minutes: number | undefined): string {
  return minutes
    ? translate("routines.event.limitAfter", { time: durationLabel(minutes) })
    : translate("routines.event.noLimit");
}

interface ThreadOwner {
  readonly threadId: string;
  readonly tasks: readonly { readonly threadId: string }[];
}

function hasThread(owner: ThreadOwner, threadId: string | undefined): boolean {
  if (!threadId) return false;
  return owner.threadId === threadId || owner.tasks.some((task) => task.threadId === threadId);
}
