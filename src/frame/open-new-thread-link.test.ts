import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { expect, test, vi } from "vitest";
import { type NewThreadSteps, openNewThreadLink } from "./open-new-thread-link";

const UNPAIRED = { paired: false, deviceId: null, deviceName: "Laptop" } as LocalComputerStatus;
const PAIRED: LocalComputerStatus = { ...UNPAIRED, paired: true, deviceId: "d1" };

function openLink(changed: Partial<NewThreadSteps>) {
  const steps = {
    hasBot: async () => true,
    selectBot: vi.fn(),
    localStatus: async () => PAIRED,
    confirmConnect: async () => true,
    connect: async () => PAIRED,
    shareFolder: async () => ({ status: "approved", path: "/real/app" }) as const,
    createThread: vi.fn(async () => "t1"),
    setExecution: vi.fn(),
    rename: vi.fn(),
    notify: vi.fn(),
    offerRetry: vi.fn(),
    ...changed,
  };
  const request = { botId: "b1", folder: "/work/app/", title: "Fix it" };
  return { steps, outcome: openNewThreadLink(request, steps) };
}

test("opens a titled thread in the approved folder, and connects this computer first if the user agrees", async () => {
  const { steps, outcome } = openLink({ localStatus: async () => UNPAIRED });
  expect(await outcome).toBe("opened");
  const target = { target: "computer", deviceId: "d1", deviceName: "Laptop", workingDirectory: "/real/app" };
  expect(steps.setExecution).toHaveBeenCalledWith("b1", "t1", target);
  expect(steps.rename).toHaveBeenCalledWith("b1", "t1", "Fix it");
  expect(steps.notify).not.toHaveBeenCalled();
});

const noPairing = { localStatus: async () => UNPAIRED };

test.each<{ when: string; steps: Partial<NewThreadSteps>; outcome: string; notice?: RegExp }>([
  { when: "the bot is unknown", steps: { hasBot: async () => false }, outcome: "unknown-bot", notice: /can't see/ },
  { when: "there is no shell", steps: { localStatus: async () => null }, outcome: "no-this-pc", notice: /need Orvane/ },
  {
    when: "the user does not connect",
    steps: { ...noPairing, confirmConnect: async () => false },
    outcome: "not-connected",
    notice: /^Connect This PC to Orvane to start a thread in "app"\.$/,
  },
  {
    when: "connecting has no effect",
    steps: { ...noPairing, connect: async () => UNPAIRED },
    outcome: "not-connected",
    notice: /didn't connect, so no thread was started in "app"/,
  },
  {
    when: "the folder is missing",
    steps: { shareFolder: async () => ({ status: "missing" }) },
    outcome: "folder-missing",
    notice: /^"\/work\/app\/" isn't a folder on this computer\.$/,
  },
  { when: "the user denies the folder", steps: { shareFolder: async () => ({ status: "denied" }) }, outcome: "denied" },
])("creates no thread if $when", async ({ steps: changed, outcome, notice }) => {
  const { steps, outcome: actual } = openLink(changed);
  expect(await actual).toBe(outcome);
  expect(steps.createThread).not.toHaveBeenCalled();
  if (notice) expect(steps.notify).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(notice));
  else expect(steps.notify).not.toHaveBeenCalled();
});

test.each(["hasBot", "createThread"] as const)("a link can be tried again after %s has failed", async (step) => {
  const outOfReach = new Error("Out of reach");
  const { steps, outcome } = openLink({ [step]: vi.fn(async () => "t1").mockRejectedValueOnce(outOfReach) });
  expect(await outcome).toBe("failed");
  expect(steps.offerRetry).toHaveBeenCalledExactlyOnceWith(outOfReach, expect.any(Function));
  vi.mocked(steps.offerRetry).mock.lastCall?.[1]();
  await vi.waitFor(() => expect(steps.rename).toHaveBeenCalledWith("b1", "t1", "Fix it"));
});
