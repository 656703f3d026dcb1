import { expect, test } from "vitest";
import { dueNudge } from "./due-nudge";

const NOTHING = { goals: 0, routines: 0, threads: 0, bots: 1 };
const DAY_MS = 24 * 60 * 60 * 1000;
const WELCOMED = "2026-03-01T10:00:00Z";

test.each([
  [{ ...NOTHING, goals: 1, threads: 10 }, [], 0, "first-goal"],
  [{ ...NOTHING, goals: 1, threads: 10 }, ["first-goal"], 0, "ten-threads"],
  [{ ...NOTHING, welcomedAt: WELCOMED }, [], 0.9, "plan"],
  [{ ...NOTHING, welcomedAt: WELCOMED }, [], 5, "branch"],
  [{ ...NOTHING, welcomedAt: WELCOMED }, ["branch"], 5, undefined],
  [{ ...NOTHING, welcomedAt: WELCOMED }, [], 7, undefined],
  [{ ...NOTHING, welcomedAt: "soon" }, [], 0, undefined],
  [NOTHING, [], 0, undefined],
  [{ ...NOTHING, bots: 3 }, [], 0, "team"],
  [{ ...NOTHING, bots: 8 }, [], 0, undefined],
])("progress %o with %j dismissed, after %d days, gives the nudge %s", (progress, dismissed, days, id) => {
  expect(dueNudge(progress, dismissed, Date.parse(WELCOMED) + days * DAY_MS)?.id).toBe(id);
});
