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

const room = fakeTask("open", { isForRoom: true });
test.each([
  { open: "a room's thread", tasks: [room, fakeTask("own")], reached: "own" },
  { open: "a colleague's thread", tasks: [fakeTask("open", { ownership: "shared" }), fakeTask("own")], reached: "own" },
  { open: "the only thread, a room's,", tasks: [room, fakeTask("old", { archivedAt: 1 })], reached: "new" },
])(
  "a brief is not requested in $open where others could read it or ask the bot about it",
  async ({ tasks, reached }) => {
    const sent: unknown[] = [];
    vi.stubGlobal("fetch", async (path: string, { body }: RequestInit = {}) => {
      if (String(path).endsWith("/messages")) sent.push(JSON.parse(String(body)).threadId);
      const created = fakeBot("b", { threadId: "new", tasks: [fakeTask("new"), ...tasks] });
      return Response.json(String(path).endsWith("/tasks") ? { bot: created } : {});
    });
    const store = createAppStore();
    store.dispatch({
      type: "hydrate",
      bots: [fakeBot("b", { threadId: "open", tasks })],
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
    await vi.waitFor(() => expect(sent).toEqual([reached]));
    await page.unmount();
  },
);
