import type { CalendarCall } from "@/automations/calendar/calendar-item";
import { AutomationsScreen } from "@/automations/page/automations-screen";
import type { Routine, RoutineRun, Schedule } from "@/lib/records/routine";
import { addDays, atTimeOfDay, startOfWeek } from "@/lib/schedules/dates";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import { fakeGroup } from "@/store/fake-records";
import type { ScriptedState } from "../server/scripted-state";

/**
 * The automations page with calls and group goals. The app does not offer them, because its backend supports neither.
 */
export function Screen() {
  return <AutomationsScreen routinesOnly={false} onBack={() => {}} onOpenRoom={() => {}} />;
}

let routines: readonly Routine[] = [];
let runs: readonly RoutineRun[] = [];
let calls: readonly CalendarCall[] = [];
let created = 0;

export function setUpServer(state: ScriptedState): void {
  const [first, second, third] = state.bots.map(({ id }) => id);
  const memberIds = state.bots.slice(0, 3).map(({ id }) => id);
  const group = fakeGroup("launch-team", { name: "Launch team", memberIds });
  const monday = startOfWeek(Date.now());
  const timeOfWeek = (day: number, time: string) => atTimeOfDay(addDays(monday, day), time);
  const dailySchedule = (time: string, weekdays: readonly number[]): Schedule => ({ type: "daily", time, weekdays });
  const past = { createdAt: monday - 1 };
  routines = [
    createRoutine("inbox", "Sort the inbox", first, dailySchedule("09:00", [1, 2, 3, 4, 5]), past),
    createRoutine("report", "Weekly supplier report", second, dailySchedule("09:10", [5]), past),
    createRoutine("launch", "Prepare the launch", first, dailySchedule("10:30", [2, 4]), {
      ...past,
      target: "room-goal",
      groupId: group.id,
    }),
    createRoutine("backup", "Back up the notes", third, dailySchedule("17:00", [1, 2, 3, 4, 5]), {
      ...past,
      enabled: false,
    }),
  ];
  calls = [
    createCall(
      "standup",
      "Stand-up",
      state.bots.slice(0, 3).map(({ id }) => id),
      dailySchedule("11:30", [1, 3, 5]),
      45,
    ),
    createCall("review", "Design review", [second ?? ""], { type: "once", at: timeOfWeek(3, "14:00") }, 60),
  ];
  runs = [
    createRun("inbox", timeOfWeek(0, "09:00"), "completed"),
    createRun("inbox", timeOfWeek(1, "09:00"), "failed"),
    createRun("launch", timeOfWeek(1, "10:30"), "completed"),
  ];

  registerGet("/api/bots", () => jsonResponse({ bots: state.bots, groups: [group] }));
  registerGet("/api/routines", () => jsonResponse({ routines, runs }));
  registerPost("/api/routines", async ({ body }) => {
    const input = await body();
    const { name, botId, schedule } = input as unknown as Routine;
    const routineCreated = {
      ...createRoutine(`new-${created++}`, name, botId, schedule),
      ...(input as Partial<Routine>),
    };
    routines = [...routines, routineCreated];
    return jsonResponse({ routine: routineCreated }, 201);
  });
  registerPatch("/api/routines/:id", async ({ params, body }) => {
    const changed = { ...requireRecord(routines, params.id), ...(await body()) };
    routines = routines.map((other) => (other.id === changed.id ? changed : other));
    emitFrame({ kind: "routine", routine: changed });
    return jsonResponse({ routine: changed });
  });
  registerDelete("/api/routines/:id", ({ params }) => {
    routines = routines.filter(({ id }) => id !== params.id);
    emitFrame({ kind: "routine.deleted", routineId: params.id });
    return jsonResponse({ ok: true });
  });
  registerPost("/api/routines/:id/run", ({ params }) => {
    const started = { ...createRun(params.id, Date.now(), "running"), manual: true };
    runs = [started, ...runs];
    emitFrame({ kind: "routine.run", run: started });
    return jsonResponse({ run: started });
  });
  registerPost("/api/routine-runs/:id/seen", ({ params }) => {
    const seen = { ...requireRecord(runs, params.id), seenAt: Date.now() };
    runs = runs.map((other) => (other.id === seen.id ? seen : other));
    emitFrame({ kind: "routine.run", run: seen });
    return jsonResponse({ ok: true, id: params.id });
  });

  registerGet("/api/calendar-calls", () => jsonResponse({ calls }));
  registerPost("/api/calendar-calls", async ({ body }) => {
    const { name, botIds, schedule, durationMinutes, ...rest } = (await body()) as unknown as CalendarCall;
    const callCreated = { ...createCall(`new-${created++}`, name, botIds, schedule, durationMinutes), ...rest };
    calls = [callCreated, ...calls];
    return jsonResponse({ call: callCreated }, 201);
  });
  registerPatch("/api/calendar-calls/:id", async ({ params, body }) => {
    const changed = { ...requireRecord(calls, params.id), ...(await body()) };
    calls = calls.map((other) => (other.id === changed.id ? changed : other));
    return jsonResponse({ call: changed });
  });
  registerDelete("/api/calendar-calls/:id", ({ params }) => {
    calls = calls.filter(({ id }) => id !== params.id);
    return jsonResponse({ ok: true });
  });
  registerPost("/api/calendar-calls/:id/room", () => jsonResponse({ group }));
}

function requireRecord<Item extends { readonly id: string }>(records: readonly Item[], id: string): Item {
  const record = records.find((candidate) => candidate.id === id);
  if (!record) throw new HttpError("No such record", 404);
  return record;
}

function createRoutine(
  id: string,
  name: string,
  botId: string | undefined,
  schedule: Schedule,
  fields: Partial<Routine> = {},
): Routine {
  const now = Date.now();
  return {
    id,
    name,
    prompt: `${name}, and tell me what changed.`,
    target: "bot",
    botId: botId ?? "",
    runOn: "cloud",
    enabled: true,
    schedule,
    durationMinutes: 30,
    rememberLastRun: false,
    nextRunAt: schedule.type === "once" ? schedule.at : now,
    createdAt: now,
    updatedAt: now,
    ...fields,
  };
}

function createRun(routineId: string, at: number, status: RoutineRun["status"]): RoutineRun {
  const { name: routineName, prompt, target, botId, groupId, runOn } = requireRecord(routines, routineId);
  return {
    id: `${routineId}:${at}`,
    routineId,
    routineName,
    prompt,
    target,
    botId,
    groupId,
    runOn,
    status,
    manual: false,
    scheduledFor: at,
    startedAt: at,
    createdAt: at,
    ...(status === "completed" && { finishedAt: at + 60_000, output: "Three new messages, none urgent." }),
    ...(status === "failed" && { finishedAt: at + 60_000, error: "The mail server did not respond." }),
  };
}

function createCall(
  id: string,
  name: string,
  botIds: readonly string[],
  schedule: CalendarCall["schedule"] | Schedule,
  durationMinutes: number,
): CalendarCall {
  if (schedule.type !== "once" && schedule.type !== "daily") throw new HttpError("Choose a supported schedule", 400);
  return { id, name, description: "", botIds, schedule, durationMinutes, attachments: [], createdAt: 0 };
}
