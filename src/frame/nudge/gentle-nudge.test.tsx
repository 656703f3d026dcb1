// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { hasMadeGoal, hasMadeRoutine } from "@/lib/onboarding/made-by-user";
import type { Routine } from "@/lib/records/routine";
import { setStandingResponsibilities } from "@/lib/soul/standing-responsibilities";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { GentleNudge } from "./gentle-nudge";

test("imported goals and routines, runs of routines, and routines that are paused or run once are no milestones", async () => {
  const store = createAppStore();
  const runs = Array.from({ length: 10 }, (_, index) => fakeTask(`run-${index}`, { ownership: "automated" }));
  const bots = [fakeBot("b", { soul: setStandingResponsibilities("", ["Watch the mail"]), tasks: runs })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const schedule = { type: "daily", time: "09:00", weekdays: [] } as const;
  const routine = { id: "r", botId: "b", enabled: false, schedule } as unknown as Routine;
  store.dispatch({ type: "routinePatched", routine });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <GentleNudge />
    </AppStoreContext>,
  );
  const pageText = () => document.body.textContent;
  expect(pageText()).toBe("");
  await act(async () => hasMadeRoutine.set(true));
  expect(pageText()).toBe("");
  const changeRoutine = (changes: Partial<Routine>) =>
    act(async () => store.dispatch({ type: "routinePatched", routine: { ...routine, enabled: true, ...changes } }));
  await changeRoutine({ schedule: { type: "once", at: Date.now() + 60_000 } });
  expect(pageText()).toBe("");
  await changeRoutine({});
  expect(pageText()).toContain("Your first routine.");
  await act(async () => hasMadeGoal.set(true));
  expect(pageText()).toContain("Your first standing goal.");
  await page.unmount();
});
