import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CloudComputers } from "./cloud-computers";
import { cloudBoxDisplayState } from "./computer-state";

const box = (boxId: string, state = "running") => ({ boxId, name: `desk ${boxId}`, state, ownerName: "Scout" });
const listing = (...instances: object[]) => ({ configured: true, available: true, instances });

/** The service's responses to the next loads; the last one is repeated. */
let responses: unknown[];
let deletion: object;
const announce = vi.fn();
let computers: CloudComputers;

const describeComputers = () =>
  computers.computers.map((computer) => `${computer.boxId} ${cloudBoxDisplayState(computer)}`).join(", ");

beforeEach(async () => {
  vi.useFakeTimers();
  deletion = { pending: true };
  vi.stubGlobal("fetch", async (_path: string, { method }: RequestInit) => {
    if (method === "POST") return Response.json(deletion);
    const response = responses.length > 1 ? responses.shift() : responses[0];
    if (response instanceof Error) throw response;
    return Response.json(response);
  });
  responses = [listing(box("a"), box("b"))];
  announce.mockClear();
  computers = new CloudComputers(announce);
  await computers.reload();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const computerA = () => {
  const [first] = computers.computers;
  if (!first) throw new Error("The list is empty");
  return first;
};

test("a computer that was put to sleep shows as sleeping until the service reports it too", async () => {
  responses = [listing(box("a"), box("b"))];
  await computers.putToSleep(computerA());
  expect(describeComputers()).toBe("a sleeping, b running");

  responses = [listing(box("b"))];
  await computers.reload();
  expect(describeComputers()).toBe("b running, a sleeping");

  deletion = {};
  responses = [listing(box("a"), box("b"))];
  const [b] = computers.computers;
  if (b) await computers.delete(b);
  expect(describeComputers()).toBe("a sleeping");

  responses = [listing(box("a", "archived")), listing(box("a"))];
  await computers.reload();
  await computers.reload();
  expect(describeComputers()).toBe("a running");
});

test.each([
  {
    outcome: "is announced at the second check",
    responses: [listing(box("a"), box("b")), listing(box("b"))],
    after: 3000,
    shown: "b running",
    said: "Scout's cloud computer deleted.",
    error: "",
  },
  {
    outcome: "survives a failed check",
    responses: [new Error("offline"), listing(box("b"))],
    after: 3000,
    shown: "b running",
    said: "Scout's cloud computer deleted.",
    error: "",
  },
  {
    outcome: "is given up after three checks",
    responses: [listing(box("a"), box("b"))],
    after: 7000,
    shown: "a running, b running",
    said: "Scout's cloud computer: Removing.",
    error: "",
  },
  {
    outcome: "stays unclear if the last load fails",
    responses: [...Array(3).fill(listing(box("a"), box("b"))), new Error("offline")],
    after: 7000,
    shown: "a running, b running",
    said: "Scout's cloud computer: Removing.",
    error: "Scout's cloud computer: Removing. offline",
  },
])("a started deletion $outcome", async (scenario) => {
  responses = scenario.responses;
  void computers.delete(computerA());
  await vi.advanceTimersByTimeAsync(scenario.after - 1);
  expect(describeComputers()).toBe("a removing, b running");
  expect(computers.state.get().change).toEqual({ key: "a", action: "delete" });
  await vi.advanceTimersByTimeAsync(1);
  expect(describeComputers()).toBe(scenario.shown);
  expect(announce).toHaveBeenLastCalledWith(scenario.said);
  expect(computers.state.get()).toMatchObject({ change: undefined, changeError: scenario.error });
});

test("a response without a usable list leaves the computers as they were", async () => {
  for (const response of [null, [], { configured: false }, { configured: true, available: false, instances: [] }]) {
    responses = [response];
    await computers.reload();
    expect(describeComputers()).toBe("a running, b running");
  }
});
