// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import type { RoutineRun } from "@/lib/records/routine";
import { fakeBot } from "@/store/fake-records";
import { fill, renderPage } from "@/ui/test-page";
import { filterRuns } from "./filter-runs";
import { RoutineRunLogs } from "./routine-run-logs";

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

test("a search loads the outputs of all runs, and only then says that none matches", async () => {
  const requested: (readonly string[])[] = [];
  let finishLoading = () => {};
  const loadOutputs = (runIds: readonly string[]) => {
    requested.push(runIds);
    return new Promise<void>((resolve) => {
      finishLoading = resolve;
    });
  };
  const props = { runs, bots: [], loading: false, error: false, onClearRoutine() {}, onOpen() {} };
  const page = await renderPage(<RoutineRunLogs {...props} routineId="tea" loadOutputs={loadOutputs} />);
  await fill("failed");
  expect(requested.at(-1)).toEqual(["new", "old"]); // "new" may match too, once its output is loaded.
  await fill("Earl Grey");
  expect(document.body.textContent).toContain("Searching…");
  await act(async () => finishLoading());
  expect(document.body.textContent).toContain("No runs match these filters.");
  await page.unmount();
});
