import { freemem } from "node:os";
import { expect, test, vi } from "vitest";
import { ShortageWatch, shortageCheck } from "./shortage";

vi.mock("node:os", { spy: true });

const MB = 1024 * 1024;

test("what is free may be little, but not shrink on", () => {
  const check = shortageCheck(1000 * MB);
  const free = [2000, 900, 850, 990, 870, 860, 700, 600, 570, 400, 2000, 0];
  expect(free.flatMap((free, index) => (check(free * MB).isShort ? [index] : []))).toEqual([2, 5, 8, 11]);
});

test.each([
  { grown: { busy: 10, runaway: 200 }, ended: ["runaway"] },
  { grown: { first: 50, second: 60, busy: 5 }, ended: ["second", "first"] },
  { grown: { hidden: 0, busy: 10 }, ended: ["busy", "hidden"] }, // "hidden" uses memory that belongs to no process.
])("if memory runs short and computers have grown by $grown MB, it ends $ended", async ({ grown, ended }) => {
  const watch = new ShortageWatch({ memory: 1000 * MB, disk: 0 });
  const ends: string[] = [];
  let free = 900;
  vi.mocked(freemem).mockImplementation(() => free * MB);
  const computers = Object.entries(grown).map(([name, growth]) => ({
    folder: "/",
    // Each computer uses 3000 MB, and `growth` more once less than 900 MB of the machine's memory is free.
    measure: vi.fn(async () => ({ memory: (3000 + (free < 900 ? growth : 0)) * MB, disk: 0 })),
    end: () => ends.push(name),
  }));
  for (const computer of computers) watch.add(computer);
  await vi.waitFor(() => expect(computers[0]?.measure).toHaveBeenCalled());
  free = 700;
  await vi.waitFor(() => expect(ends).toEqual(ended));
  for (const computer of computers) watch.remove(computer);
});
