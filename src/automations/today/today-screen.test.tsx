// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { RoutineRun } from "@/lib/records/routine";
import { formatClockTime } from "@/lib/time/clock-time";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { TodayScreen } from "./today-screen";

test.each([
  { threadId: "own", view: "chat" },
  { threadId: "a colleague's", view: "routines" },
])("a finished run opens its thread, or the run logs if the user may not read it ($threadId)", async (expected) => {
  vi.stubGlobal("fetch", async () => Response.json({}));
  const store = createAppStore();
  const bots = [fakeBot("b", { tasks: [fakeTask("own")] })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const at = Date.now();
  const run = { id: "run", routineId: "r", routineName: "Tea", botId: "b", status: "completed", scheduledFor: at };
  const runs = [{ ...run, threadId: expected.threadId } as RoutineRun];
  store.dispatch({ type: "routinesHydrated", routines: [], runs });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <TodayScreen onBack={() => {}} />
    </AppStoreContext>,
  );
  await click(button(`${formatClockTime(at)}Tea`));
  expect(store.state()).toMatchObject({ activeView: expected.view });
  await page.unmount();
});
