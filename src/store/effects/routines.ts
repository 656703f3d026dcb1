import type { RoutineRun } from "@/lib/records/routine";
import { ensureSettingsSaved } from "../settings/settings-gate";
import type { Effects, StoreAccess } from "./effect";
import { createRecord, request } from "./request";

/** These effects do not update the state: the changes arrive over the event stream. */
export const routineEffects = {
  async createRoutine({ input }, store) {
    await createRecord(store, ["routines"], input);
  },
  async updateRoutine({ routineId, patch }) {
    await request("PATCH", ["routines", routineId], patch);
  },
  async deleteRoutine({ routineId }) {
    await request("DELETE", ["routines", routineId]);
  },
  async cancelRoutineRun({ runId }, _store, before) {
    const run = before.routineRuns.find(({ id }) => id === runId);
    await request("POST", ["routine-runs", runId, "cancel"], { threadId: run?.threadId, run });
  },
  async markRoutineRunSeen({ runId }) {
    await request("POST", ["routine-runs", runId, "seen"]);
  },
} satisfies Effects;

/** Starts a run now, once the settings of the bots that work on it are saved. */
export async function runRoutine(store: StoreAccess, routineId: string): Promise<RoutineRun> {
  const { routines, groups, bots } = store.state();
  const routine = routines.find(({ id }) => id === routineId);
  const group = groups.find(({ id }) => routine?.target === "room-goal" && id === routine.groupId);
  const workers = bots.filter(({ id }) => id === routine?.botId || group?.memberIds.includes(id));
  await ensureSettingsSaved(store, workers);
  const { run } = await createRecord<{ run: RoutineRun }>(store, ["routines", routineId, "run"]);
  return run;
}
