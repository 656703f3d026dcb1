// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { startBotCall } from "./bot-call";
import { createLiveCall } from "./live-call";

vi.mock("./bot-call", () => ({
  startBotCall: vi.fn(() => ({ started: new Promise(() => {}), end: async () => [] })),
}));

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
