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

test("a brief is not requested in a room's thread, where other members could ask the bot about it", async () => {
  const sent: unknown[] = [];
  vi.stubGlobal("fetch", async (path: string, { body }: RequestInit = {}) => {
    if (String(path).endsWith("/messages")) sent.push(JSON.parse(String(body)).threadId);
    return Response.json({});
  });
  const store = createAppStore();
  const tasks = [fakeTask("room", { isForRoom: true }), fakeTask("own")];
  store.dispatch({
    type: "hydrate",
    bots: [fakeBot("b", { threadId: "room", tasks })],
    groups: [],
    sections: [],
    computerControl: {},
  });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <TodayScreen onBack={() => {}} />
    </AppStoreContext>,
  );
  await click(button("Get my brief"));
  await vi.waitFor(() => expect(sent).toEqual(["own"]));
  await page.unmount();
});
