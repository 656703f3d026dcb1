// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createAppStore } from "./app-store";
import { fakeBot, fakeText, installFakeBackend } from "./fake-backend";

let stop: (() => void) | undefined;
beforeEach(() => localStorage.clear());
afterEach(() => {
  stop?.();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A store that has loaded these bots. */
async function openStore(...bots: ReturnType<typeof fakeBot>[]) {
  const backend = installFakeBackend();
  const store = createAppStore();
  stop = store.start();
  backend.source().onopen?.();
  backend.source().tell({ kind: "hello", resumed: false }, "0");
  (await backend.take("GET /api/bots?")).answer({ bots });
  (await backend.take("GET /api/instances")).answer({ instances: [] });
  (await backend.take("GET /api/config")).answer({});
  await vi.waitFor(() => expect(store.state().hydrated).toBe(true));
  const bot = (id = "b1") => store.state().bots.find((candidate) => candidate.id === id)!;
  const texts = () => bot().messages.map((message) => message.kind === "text" && message.text);
  return { ...backend, store, bot, texts };
}

test("two messages within a moment arrive in their order, and both stay on screen all the time", async () => {
  const { store, take, requests, bot, texts } = await openStore(
    fakeBot("b1", { messages: [fakeText("old")], activeLeafId: "old" }),
  );
  store.dispatch({ type: "send", botId: "b1", text: "one", sendId: "s1" });
  store.dispatch({ type: "send", botId: "b1", text: "two", sendId: "s2" });
  expect(texts()).toEqual(["old", "one", "two"]);
  expect(bot()).toMatchObject({ busy: true, activeLeafId: "optimistic-s2" });

  const first = await take("POST /api/bots/b1/messages");
  expect(requests).toEqual([]);
  const one = fakeText("m1", { role: "user", text: "one", sendId: "s1", parentId: "old" });
  first.answer({ threadId: "b1-t1", message: one });
  const second = await take("POST /api/bots/b1/messages");
  expect(bot().messages.map(({ id, parentId }) => [id, parentId])).toEqual([
    ["old", null],
    ["m1", "old"],
    ["optimistic-s2", "m1"],
  ]);
  second.answer({ error: "No room" }, 500);
  await vi.waitFor(() => expect(texts()).toEqual(["old", "one"]));
  expect(bot().activeLeafId).toBe("m1");
  expect(store.state().error).toBe("No room");
});
