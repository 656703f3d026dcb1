import { expect, test } from "vitest";
import type { DeployedApp } from "@/lib/deployments/deployed-app";
import {
  type DeploymentWatch,
  deployWatchDone,
  EMPTY_LIST,
  markRow,
  marksOf,
  withLoadedRows,
  withPolledApps,
} from "./deployment-list";

const ROW: DeployedApp = {
  ...{ botId: "b", botName: "Bo", slug: "site", name: "Site" },
  ...{ status: "building", url: null, error: null, deployedAt: "2026-01-01" },
};
const MINUTE = 60_000;

test.each<
  [case_: string, watch: Partial<DeploymentWatch>, row: Partial<DeployedApp> | undefined, now: number, boolean]
>([
  ["is still building", {}, {}, MINUTE, false],
  ["has gone", {}, undefined, MINUTE, true],
  ["takes too long", {}, {}, 10 * MINUTE, true],
  ["has ended", {}, { status: "failed" }, MINUTE, true],
  ["shows the old deployment", { waitForNew: true }, { status: "active" }, MINUTE, false],
  ["shows the new one", { waitForNew: true }, { status: "active", deployedAt: "2026-01-02" }, MINUTE, true],
])("a deployment that %s: %j, %j", (_, watch, row, now, isDone) => {
  const watching = { since: 0, baseline: "2026-01-01", waitForNew: false, ...watch };
  expect(deployWatchDone(watching, row && { ...ROW, ...row }, now)).toBe(isDone);
});

test("watches deployments in progress until a poll shows their end, and keeps a running watch", () => {
  const loaded = withLoadedRows(EMPTY_LIST, [ROW, { ...ROW, botId: "c", status: "active" }], 1);
  expect([...loaded.marks.keys()]).toEqual(["b/site"]);
  const noted = markRow(withLoadedRows(loaded, loaded.rows, 2), ROW, { isStillDeploying: true, isConfigSaved: true });
  expect(marksOf(noted, ROW).watch?.since).toBe(1);
  const polled = withPolledApps(noted, [{ botId: "b", botName: "Bo", apps: [{ ...ROW, status: "active" }] }], 3);
  expect(marksOf(polled, ROW)).toEqual({ isConfigSaved: true });
  expect(polled.rows).toHaveLength(2);
});
