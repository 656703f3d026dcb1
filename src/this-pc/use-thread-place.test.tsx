// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { useAppStore } from "@/store";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { useThreadPlace } from "./use-thread-place";

afterEach(() => vi.unstubAllGlobals());

function ThisPcButton() {
  const threadId = useAppStore(({ bots }) => bots[0]?.threadId ?? "");
  const place = useThreadPlace({ botId: "b", threadId });
  return (
    <button type="button" onClick={place.moveToThisPc}>
      This PC
    </button>
  );
}

test("a folder that is chosen while the thread is being created belongs to that thread", async () => {
  const thisPc = { paired: true, deviceId: "pc", deviceName: "Laptop", connection: "connected" };
  vi.stubGlobal("vyr", { localComputer: { status: async () => thisPc, onState: () => () => {} } });
  const { take, requests } = installFakeBackend();
  const store = createAppStore();
  const bot = fakeBot("b");
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  store.dispatch({ type: "newTask", botId: "b" });
  await renderPage(
    <AppStoreContext value={store}>
      <ThisPcButton />
    </AppStoreContext>,
  );
  await click(button("This PC"));
  const created = { ...bot, threadId: "new", tasks: [fakeTask("new"), ...bot.tasks] };
  const creation = await take("POST /api/bots/b/tasks");
  await act(async () => creation.respond({ bot: created }));
  await act(() => vi.waitFor(() => expect(store.state().bots[0]?.threadId).toBe("new")));
  const connection = await take("POST /api/local-computer/connect");
  await act(async () => connection.respond({ state: thisPc }));
  const choice = await take("POST /api/local-computer/folder");
  await act(async () => choice.respond({ folder: { path: "/home/ann/tea" } }));
  const { body } = await take("PATCH /api/bots/b/tasks/new");
  expect(body.execution).toMatchObject({ target: "computer", deviceId: "pc", workingDirectory: "/home/ann/tea" });
  expect([requests, shownNotices.get().notices]).toEqual([[], []]);
});
