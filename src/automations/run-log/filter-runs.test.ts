import { expect, test } from "vitest";
import type { RoutineRun } from "@/lib/records/routine";
import { fakeBot } from "@/store/fake-records";
import { filterRuns } from "./filter-runs";

const runs = [
  { id: "old", routineId: "tea", routineName: "Tea", botId: "ada", status: "failed", error: "It FAILED", createdAt: 1 },
  { id: "new", routineId: "tea", routineName: "Tea", botId: "gone", status: "completed", createdAt: 3 },
  { id: "goal", routineId: "plan", routineName: "Plan", botId: "ada", status: "completed", createdAt: 2 },
] as unknown as RoutineRun[];

test.each([
  { filter: {}, ids: ["new", "goal", "old"] },
  { filter: { search: "  " }, ids: ["new", "goal", "old"] },
  { filter: { search: "failed" }, ids: ["old"] },
  { filter: { search: "ada lo" }, ids: ["goal", "old"] },
  { filter: { status: "completed", routineId: "tea" }, ids: ["new"] },
] as const)("$filter matches $ids", ({ filter, ids }) => {
  const bots = [fakeBot("ada", { name: "Ada Lopez" })];
  expect(filterRuns(runs, bots, { search: "", status: "all", ...filter }).map(({ id }) => id)).toEqual(ids);
});
