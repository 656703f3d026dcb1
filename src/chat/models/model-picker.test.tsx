// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { useAppStore } from "@/store";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeEngine, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { ModelPicker } from "./model-picker";

afterEach(() => vi.unstubAllGlobals());

const ENGINE = fakeEngine(["m1", "m2"]);

function HeaderPicker() {
  const bot = useAppStore(({ bots }) => bots[0]);
  return bot && <ModelPicker bot={bot} threadId={bot.threadId} />;
}

test("a model that is picked while the thread is being created does not become the bot's default", async () => {
  const { take, requests } = installFakeBackend();
  const store = createAppStore();
  const bot = fakeBot("b");
  store.dispatch({ type: "instances", instances: [ENGINE] });
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  store.dispatch({ type: "newTask", botId: "b" });
  await renderPage(
    <AppStoreContext value={store}>
      <HeaderPicker />
    </AppStoreContext>,
  );
  await click(button("m1"));
  await act(async () => void (await import("./model-popover")));
  await click(document.querySelectorAll<HTMLElement>("[data-model-item]")[1] ?? button("m2"));
  await act(() => vi.waitFor(() => button("m2")));
  const creation = await take("POST /api/bots/b/tasks");
  await act(async () => creation.respond({ bot: { ...bot, threadId: "new", tasks: [fakeTask("new")] } }));
  expect((await take("PATCH /api/bots/b/tasks/new")).body).toEqual({
    modelSelection: { instanceId: "orvane", model: "m2" },
  });
  expect(requests.filter(({ route }) => route.startsWith("PATCH"))).toEqual([]);
});
