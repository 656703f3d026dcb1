import { expect, test } from "vitest";
import type { Routine } from "@/lib/records/routine";
import { sortRoutines } from "./sort-routines";

test("sorts routines by state, next run and name", () => {
  const routine = (name: string, enabled: boolean, nextRunAt: number | null) =>
    ({ name, enabled, nextRunAt }) as Routine;
  const routines = [
    routine("paused", false, null),
    routine("b", true, null),
    routine("later", true, 2),
    routine("a", true, null),
    routine("sooner", true, 1),
  ];
  expect(sortRoutines(routines).map(({ name }) => name)).toEqual(["sooner", "later", "a", "b", "paused"]);
});
