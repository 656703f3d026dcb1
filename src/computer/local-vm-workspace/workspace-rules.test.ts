import { expect, test } from "vitest";
import { chooseForSlot, fillSlots } from "./pane-slots";
import { switchLocalVmControl } from "./switch-local-vm-control";
import { localVmReadiness } from "./vm-readiness";

test.each([
  [[undefined, undefined], "a b c", ["a", "b"]],
  [["b", undefined], "a b c", ["b", "a"]],
  [["x", undefined], "a b", ["a", "b"]],
  [["b", "b"], "a b c", ["b", "a"]],
  [["a", "c"], "c", [undefined, "c"]],
  [["a", "b"], "", [undefined, undefined]],
] as const)("the panes %j with the VMs of %s become %j", (slots, bots, filled) => {
  expect(fillSlots(slots, bots.split(" ").filter(Boolean))).toEqual(filled);
});

test("a bot that is chosen from the other pane changes places", () => {
  expect(chooseForSlot(["a", "b"], 0, "b")).toEqual(["b", "a"]);
  expect(chooseForSlot(["a", "b"], 1, "c")).toEqual(["a", "c"]);
  expect(chooseForSlot(["a", undefined], 0, undefined)).toEqual([undefined, undefined]);
});

const READY = {
  container: "running",
  network: "loopback",
  security: "hardened",
  persistence: "durable",
  zoravarReady: true,
  ready: true,
  viewer_url: "http://vm.localhost/",
};

test.each([
  [{}, { isReady: true, container: "running", viewerUrl: READY.viewer_url }],
  [{ network: "unsafe" }, { isReady: false, container: "running" }],
  [{ container: "exited" }, { isReady: false, container: "unknown" }],
  [{ max_instances: 0 }, { isReady: false, container: "unknown" }],
])("a VM with %j", (fields, readiness) => {
  expect(localVmReadiness({ ...READY, ...fields })).toEqual(readiness);
});

test.each([
  { failsAt: "", outcome: "controlled", steps: "view undefined, release a, take b, view right" },
  { failsAt: "release a", outcome: "release a", steps: "view undefined, release a" },
  { failsAt: "take b", outcome: "take b", steps: "view undefined, release a, take b" },
  {
    failsAt: "view right",
    outcome: "view right",
    steps: "view undefined, release a, take b, view right, view undefined, release b",
  },
  { failsAt: "", owned: false, outcome: "held-elsewhere", steps: "view undefined, release a, take b" },
  { failsAt: "", held: false, outcome: "was not acquired", steps: "view undefined, release a, take b" },
])("switching from a to b, failing at '$failsAt', ends with $outcome", async (given) => {
  const { failsAt, outcome, steps, held = true, owned = true } = given;
  const done: string[] = [];
  const recordStep = async (name: string) => {
    done.push(name);
    if (name === failsAt) throw new Error(name);
    return { held, owned, helpReason: null };
  };
  const controller = {
    take: (id: string) => recordStep(`take ${id}`),
    release: (id: string) => recordStep(`release ${id}`),
    setInteractive: (id: string | null) => recordStep(`view ${id?.split(":")[1]}`),
  };
  const switched = switchLocalVmControl(controller, {
    previousId: "a",
    nextId: "b",
    viewId: "local-vm-workspace:right",
  });
  expect(await switched.catch((error: Error) => error.message)).toContain(outcome);
  expect(done.join(", ")).toBe(steps);
});
