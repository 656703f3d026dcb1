import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Routine } from "@/lib/records/routine";
import { useDispatch, useStore } from "@/store";
import type { CalendarCall, CalendarItem } from "../calendar/calendar-item";
import type { DraggedEvent } from "../calendar/drag-data";
import { moveSchedule } from "../calendar/move-schedule";
import { useQuestion } from "./use-question";

const SERIES_NOTE = "Every future occurrence changes, not only this one.";

/** The calendar's calls, and the changes that the user makes by moving and resizing blocks. */
export function useCalendarChanges() {
  const [calls, setCalls] = useState<readonly CalendarCall[]>([]);
  const [error, setError] = useState("");
  const [ask, question] = useQuestion();
  const { state } = useStore();
  const dispatch = useDispatch();

  /** Replaces the call, or puts a new one first. */
  function putCall(call: CalendarCall) {
    setCalls((known) =>
      known.some(({ id }) => id === call.id)
        ? known.map((other) => (other.id === call.id ? call : other))
        : [call, ...known],
    );
  }

  async function patch(kind: DraggedEvent["kind"], id: string, json: object) {
    const path = kind === "routine" ? "/api/routines" : "/api/calendar-calls";
    const response = await fetchLocalApi<{ routine?: Routine; call?: CalendarCall }>(
      `${path}/${encodeURIComponent(id)}`,
      { method: "PATCH", json },
    );
    if (response.routine) dispatch({ type: "routinePatched", routine: response.routine });
    if (response.call) putCall(response.call);
  }

  async function showingErrors(work: () => Promise<void>) {
    try {
      await work();
    } catch (failure) {
      setError(reasonOf(failure));
    }
  }

  /** Does nothing if the event was deleted meanwhile. */
  function moveItem({ kind, id, at }: DraggedEvent, newStart: number) {
    const known: readonly (Routine | CalendarCall)[] = kind === "routine" ? state().routines : calls;
    const schedule = known.find((candidate) => candidate.id === id)?.schedule;
    if (!schedule || newStart === at) return Promise.resolve();
    return showingErrors(async () => {
      if (schedule.type === "cron") {
        throw new Error("Open this routine to edit its repeating schedule and time zone.");
      }
      const isSeries = schedule.type !== "once";
      const question = { title: "Move this entire recurring series?", body: SERIES_NOTE, confirmLabel: "Move series" };
      if (isSeries && !(await ask(question))) return;
      await patch(kind, id, { schedule: moveSchedule(schedule, at, newStart) });
    });
  }

  function resizeItem(item: CalendarItem, durationMinutes: number) {
    const resized = item.kind === "call" ? item.call : item.routine;
    if (!resized) return Promise.resolve();
    return showingErrors(async () => {
      const isSeries = resized.schedule.type !== "once";
      const question = {
        title: "Resize this entire recurring series?",
        body: SERIES_NOTE,
        confirmLabel: "Resize series",
      };
      if (isSeries && !(await ask(question))) return;
      await patch(item.kind, resized.id, { durationMinutes });
    });
  }

  function loadCalls() {
    return showingErrors(async () => {
      const response = await fetchLocalApi<{ calls?: readonly CalendarCall[] }>("/api/calendar-calls");
      setCalls(response.calls ?? []);
    });
  }

  return {
    calls,
    putCall,
    removeCall: (id: string) => setCalls((known) => known.filter((call) => call.id !== id)),
    loadCalls,
    moveItem,
    resizeItem,
    error,
    clearError: () => setError(""),
    question,
  };
}
