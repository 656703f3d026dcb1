// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { openThreadAtMessage } from "./open-thread-at-message";

afterEach(() => vi.unstubAllGlobals());

test("opening a thread at a message marks it read, but not the thread that the bot showed before", async () => {
  const { take, requests } = installFakeBackend();
  const store = createAppStore();
  const tasks = [fakeTask("b-t1", { unread: true }), fakeTask("news", { unread: true })];
  const bot = fakeBot("b", { unread: true, tasks });
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  const opening = openThreadAtMessage(store, { botId: "b", threadId: "news", messageId: "m" });
  (await take("POST /api/bots/b/tasks/news")).respond({ bot: { ...bot, threadId: "news" } });
  await opening;
  expect((await take("POST /api/bots/b/read")).body).toEqual({ threadId: "news" });
  expect(requests).toEqual([]);
  expect(store.state().bots).toMatchObject([
    { threadId: "news", openingThreadId: undefined, tasks: [{ unread: true }, {}] },
  ]);
});

test("if the thread no longer exists, the bot's current thread is shown and marked as read", async () => {
  const { take } = installFakeBackend();
  const store = createAppStore();
  const bot = fakeBot("b", { unread: true, tasks: [fakeTask("b-t1", { unread: true }), fakeTask("gone")] });
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  const opening = openThreadAtMessage(store, { botId: "b", threadId: "gone", messageId: "m" });
  (await take("POST /api/bots/b/tasks/gone")).respond({}, 404);
  await expect(opening).rejects.toThrow();
  expect((await take("POST /api/bots/b/read")).body).toEqual({ threadId: "b-t1" });
  await vi.waitFor(() => expect(store.state().bots[0]?.tasks[0]?.unread).toBe(false));
});
