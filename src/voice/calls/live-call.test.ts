// @vitest-environment happy-dom

import type { CallTurn } from "@shared/voice/call-transcript";
import { afterEach, expect, test, vi } from "vitest";
import { botDraftId } from "@/lib/drafts/draft";
import { readStoredOutbox } from "@/lib/drafts/stored-drafts";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { startBotCall } from "./bot-call";
import { INITIAL_CALL_STATE } from "./call-engine";
import { createLiveCall } from "./live-call";
import { callStatusText } from "./screen/call-words";

vi.mock("./bot-call", () => ({
  requestVoicePlayer: async () => null,
  startBotCall: vi.fn(() => ({ started: new Promise(() => {}), end: async () => [] })),
}));

afterEach(() => vi.unstubAllGlobals());

function openCall() {
  const onClose = vi.fn();
  return { onClose, ...createLiveCall({ store: createAppStore(), botId: "b", threadId: "t", onLevels() {}, onClose }) };
}

test("a key that is saved after the user has left starts no call", async () => {
  const call = openCall();
  call.start();
  expect(startBotCall).toHaveBeenCalledOnce();
  call.end();
  await vi.waitFor(() => expect(call.onClose).toHaveBeenCalledOnce());

  const left = openCall();
  left.end();
  left.start();
  expect(startBotCall).toHaveBeenCalledOnce();
});

test("a call from a thread that is being created stays in it, whatever the user opens meanwhile", async () => {
  const turns: CallTurn[] = [{ id: "1", role: "user", text: "hello", sequence: 0 }];
  vi.mocked(startBotCall).mockReturnValueOnce({ ...startBotCall({} as never), end: async () => turns });
  const { take } = installFakeBackend();
  const store = createAppStore();
  const bot = fakeBot("b");
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  store.dispatch({ type: "newTask", botId: "b" });
  const call = createLiveCall({ store, botId: "b", threadId: "", onLevels() {}, onClose() {} });
  call.startIfChannelReady();
  (await take("POST /api/bots/b/tasks")).respond({ bot: { ...bot, threadId: "new" } });
  (await take("GET /api/bots/b/channels")).respond({ channels: [{ id: "sonvik", installed: true }] });
  await vi.waitFor(() => expect(startBotCall).toHaveBeenLastCalledWith(expect.objectContaining({ threadId: "new" })));
  store.dispatch({ type: "switchTask", botId: "b", threadId: "b-t1" });
  call.end();
  expect((await take("POST /api/bots/b/messages")).body.threadId).toBe("new");
});

test("what has been said is stored during the call, in case it never ends properly, and is sent once", async () => {
  const turns: CallTurn[] = [
    { id: "1", role: "user", text: "buy oat milk", sequence: 0 },
    { id: "2", role: "assistant", text: "noted", sequence: 1 },
  ];
  vi.mocked(startBotCall).mockReturnValueOnce({ ...startBotCall({} as never), end: async () => turns });
  const { take } = installFakeBackend();
  const storedTexts = () => readStoredOutbox(botDraftId("b", "t")).map(({ requestText }) => requestText);
  const call = openCall();
  call.start();
  const { onState } = vi.mocked(startBotCall).mock.lastCall?.[0] ?? {};
  for (const count of [1, 2]) onState?.({ ...INITIAL_CALL_STATE, turns: turns.slice(0, count) });
  await vi.waitFor(() => expect(storedTexts()).toEqual([expect.stringMatching(/You: buy oat milk\n.*: noted/)]));

  call.end();
  const request = await take("POST /api/bots/b/messages");
  expect(storedTexts()).toHaveLength(1);
  request.respond({ message: {}, threadId: "t" });
  await vi.waitFor(() => expect(storedTexts()).toEqual([]));
});

test("a call that could not start does not say that it listens", async () => {
  const started = Promise.reject(new Error("No voice credits"));
  vi.mocked(startBotCall).mockReturnValueOnce({ ...startBotCall({} as never), started });
  const call = openCall();
  call.start();
  await vi.waitFor(() => expect(call.view.get().error).toBe("No voice credits"));
  expect(callStatusText(call.view.get())).toBe("Not connected");
  call.end();
});
