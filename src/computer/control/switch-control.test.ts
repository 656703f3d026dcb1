import { expect, test } from "vitest";
import { type ControlAction, switchComputerControl } from "./switch-control";

interface Case {
  readonly action: ControlAction;
  readonly held: boolean;
  readonly browser?: boolean;
  readonly steps: readonly string[];
  readonly error?: string;
}

test.each<Case>([
  { action: "take", held: true, steps: ["pause", "take"] },
  { action: "take", held: false, steps: ["pause", "take"], error: "could not confirm computer control" },
  { action: "take", held: true, browser: false, steps: ["pause"], error: "could not pause this bot's browser" },
  { action: "release", held: false, steps: ["release", "resume"] },
  { action: "release", held: true, steps: ["release"], error: "could not release computer control" },
  { action: "release", held: false, browser: false, steps: ["release", "resume"], error: "remains paused for safety" },
  { action: "dismiss-help", held: true, steps: ["dismiss-help"] },
])("$action, answered with held $held and browser $browser: $error", async ({ action, held, browser, ...expected }) => {
  const steps: string[] = [];
  const change = switchComputerControl({
    action,
    syncNativeBrowser: true,
    requestControl: async (sent) => {
      steps.push(sent);
      return { held, helpReason: null };
    },
    setNativeBrowserControl: async (isPaused) => {
      steps.push(isPaused ? "pause" : "resume");
      return browser ?? true;
    },
  });
  if (expected.error) await expect(change).rejects.toThrow(expected.error);
  else expect(await change).toMatchObject({ held });
  expect(steps).toEqual(expected.steps);
});
