import { isDeepEqual } from "@shared/values/deep-equal";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import type { Routine, Schedule } from "@/lib/records/routine";
import { useDispatch, useStore } from "@/store";
import { useQuestion } from "@/ui";
import type { CalendarCall, CalendarItem } from "../calendar/calendar-item";
import type { DraggedEvent } from "../calendar/drag-data";
import { moveSchedule } from "../calendar/move-schedule";

/** The calendar's calls, and the changes that the user makes by moving and resizing blocks. */
export function useCalendarChanges() {
  const [calls, setCalls] = useState<readonly CalendarCall[]>([]);
  const [ask, question] = useQuestion();
  const { state } = useStore();
  const dispatch = useDispatch();

  /** Replaces the call in the list, or adds a new one at the start. */
  function upsertCall(call: CalendarCall) {
    setCalls((known) =>
      known.some(({ id }) => id === call.id)
        ? known.map((other) => (other.id === call.id ? call : other))
        : [call, ...known],
    );
  }

  /** Updates the store at once and rolls back if the request fails, unless a newer change has replaced this one. */
  async function changeRoutine(routine: Routine, patch: Partial<Routine>) {
    const patchIfNewest = (changes: Partial<Routine>) => {
      const shown = state().routines.find(({ id }) => id === routine.id);
      const isNewest =
        shown && Object.entries(patch).every(([field, value]) => isDeepEqual(Reflect.get(shown, field), value));
      if (isNewest) dispatch({ type: "routinePatched", routine: { ...shown, ...changes } });
    };
    dispatch({ type: "routinePatched", routine: { ...routine, ...patch } });
    try {
      patchIfNewest(
        (await sendPatch<{ routine: Routine }>(`/api/routines/${encodeURIComponent(routine.id)}`, patch)).routine,
      );
    } catch (failure) {
      patchIfNewest(Object.fromEntries(Object.keys(patch).map((field) => [field, Reflect.get(routine, field)])));
      throw failure;
    }
  }

  async function changeCall({ id }: CalendarCall, patch: object) {
    upsertCall((await sendPatch<{ call: CalendarCall }>(`/api/calendar-calls/${encodeURIComponent(id)}`, patch)).call);
  }

  /** Shows an error as a notice that stays, because the user may have left the page meanwhile. */
  async function runWithErrorNotice(title: string, work: () => Promise<void>) {
    await work().catch((failure) => showError(failure, { title, shownMs: Number.POSITIVE_INFINITY }));
  }

  /** Does nothing if the event was deleted during the drag. */
  function moveCalendarItem({ kind, id, at }: DraggedEvent, newStart: number) {
    const routine = kind === "routine" ? state().routines.find((known) => known.id === id) : undefined;
    const call = kind === "call" ? calls.find((known) => known.id === id) : undefined;
    const moved = routine ?? call;
    if (!moved || newStart === at) return Promise.resolve();
    const { name, schedule } = moved;
    return runWithErrorNotice(name, async () => {
      if (schedule.type === "cron") {
        throw new Error(translate("schedule.openToMove"));
      }
      if (!(await confirmSeries(schedule, "move"))) return;
      const patch = { schedule: moveSchedule(schedule, at, newStart) };
      if (routine) await changeRoutine(routine, patch);
      if (call) await changeCall(call, patch);
    });
  }

  function resizeCalendarItem(item: CalendarItem, durationMinutes: number) {
    const resized = item.kind === "call" ? item.call : item.routine;
    return runWithErrorNotice(resized?.name ?? "", async () => {
      if (!resized || !(await confirmSeries(resized.schedule, "resize"))) return;
      if (item.kind === "call") await changeCall(item.call, { durationMinutes });
      else if (item.routine) await changeRoutine(item.routine, { durationMinutes });
    });
  }

  async function confirmSeries({ type }: Schedule, change: "move" | "resize"): Promise<boolean> {
    if (type === "once") return true;
    return ask({
      title: translate(`schedule.${change}Series`),
      body: translate("schedule.seriesHint"),
      confirmLabel: translate(`schedule.${change}SeriesAction`),
    });
  }

  function loadCalls() {
    return runWithErrorNotice("Calls", async () => {
      const response = await fetchLocalApi<{ calls?: readonly CalendarCall[] }>("/api/calendar-calls");
      setCalls(response.calls ?? []);
    });
  }

  return {
    calls,
    upsertCall,
    removeCall: (id: string) => setCalls((known) => known.filter((call) => call.id !== id)),
    loadCalls,
    moveCalendarItem,
    resizeCalendarItem,
    question,
  };
}

function sendPatch<Result>(path: string, json: object): Promise<Result> {
  return fetchLocalApi<Result>(path, { method: "PATCH", json });
}
