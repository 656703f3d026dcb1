// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Configuration, OnboardingRecord } from "@/lib/records/config";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, focused, press, renderPage } from "@/ui/test-page";
import { GuidedTour } from "./guided-tour";
import { TOUR_STEPS } from "./tour-steps";

const TOUR_IDS = TOUR_STEPS.map(({ id }) => id);

let backend: ReturnType<typeof installFakeBackend>;
let store: ReturnType<typeof createAppStore>;
let page: Awaited<ReturnType<typeof renderPage>>;
beforeEach(() => {
  backend = installFakeBackend();
  store = createAppStore();
  vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockReturnValue(new DOMRect(100, 100, 80, 30));
});
afterEach(async () => {
  await page.unmount();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const config = (onboarding: OnboardingRecord) => ({ onboarding }) as Configuration;

async function openTour(stepId: string): Promise<void> {
  const hintsSeen = ["spot.approval", ...TOUR_IDS.slice(0, TOUR_IDS.indexOf(stepId))];
  store.dispatch({ type: "configStatus", config: config({ completedAt: "2026-01-01", version: 1, hintsSeen }) });
  page = await renderPage(
    <AppStoreContext value={store}>
      <button type="button" data-tour="computer">
        Computer
      </button>
      <button type="button" data-tour="tools">
        Tools
      </button>
      <GuidedTour />
    </AppStoreContext>,
  );
  await vi.waitFor(() => button("Skip tour"));
}

/** Responds to the oldest save as the backend does, and returns the hints in it. */
async function respondToSave(status = 200): Promise<unknown> {
  const request = await backend.take("PUT /api/config");
  const { onboarding } = request.body as { onboarding: OnboardingRecord };
  const record = { completedAt: "2026-01-01", version: 1, ...onboarding };
  await act(async () => request.respond(status === 200 ? config(record) : { error: "Storage is full" }, status));
  return onboarding.hintsSeen;
}

test("a step ends once, however often the user ends it, and a refused save can be repeated", async () => {
  await openTour("tour.computer");
  expect(focused()).toBe("Next");
  await click(button("Next"));
  await click(button("Next"));
  await click(button("Computer"));
  await respondToSave(500);
  expect(document.querySelector("[role=alert]")?.textContent).toBe(
    "Couldn't save your progress. Try again, or skip the tour.",
  );
  expect(store.state().computerOpen).toBe(false);
  expect(backend.requests).toEqual([]);

  await click(button("Next"));
  expect(await respondToSave()).toEqual(["spot.approval", ...TOUR_IDS.slice(0, 3)]);
  expect(store.state().computerOpen).toBe(true);
  expect(document.querySelector("[role=dialog]")?.textContent).toContain("Step 4 of 9");
});

test("skipping the tour during a save opens nothing, and marks every step as seen", async () => {
  await openTour("tour.computer");
  await click(button("Next"));
  await press("Escape");
  await respondToSave();
  expect(store.state().computerOpen).toBe(false);
  expect(document.querySelector("[role=dialog]")).toBeNull();
  expect(await respondToSave()).toEqual(["spot.approval", ...TOUR_IDS]);
});
