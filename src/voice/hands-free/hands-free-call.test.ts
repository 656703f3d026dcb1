import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { useStore } from "@/store";
import { readAloudPlayer } from "../read-aloud/read-aloud-player";
import { createHandsFreeCall } from "./hands-free-call";

const QUESTION: ChatMessage = {
  id: "q1",
  role: "bot",
  at: 1,
  kind: "options",
  card: { requestId: "r1", title: "", subtitle: "Which day?", options: [] },
};

let hear: (heard: { text: string; partial: boolean }) => void;
let changed: () => void;
const speak = vi.spyOn(readAloudPlayer, "speak");
const answer = vi.fn<(question: ChatMessage, text: string, onError: (reason: string) => void) => void>();

/** A call with a group, whose chat changes only through the returned function. */
function startCall() {
  let chat: { messages: readonly ChatMessage[]; isWorking: boolean } = { messages: [], isWorking: true };
  const store = {
    subscribe(listener: () => void) {
      changed = listener;
      return () => {};
    },
  };
  const call = createHandsFreeCall(store as ReturnType<typeof useStore>, {
    threadId: "t1",
    draftId: "d1",
    readsEveryReply: true,
    openIt: "",
    denial: "",
    read: () => chat,
    speakerOf: () => ({ id: "ann", name: "Ann" }),
    send: () => undefined,
    answer,
    interrupt() {},
    describeEnd: () => undefined,
  });
  call.start();
  const updateChat = (next: Partial<typeof chat>) => {
    chat = { ...chat, ...next };
    changed();
  };
  return { call, updateChat };
}

beforeEach(() => {
  vi.clearAllMocks();
  speak.mockResolvedValue();
  vi.stubGlobal("vyr", {
    onSpeechTranscript(listener: typeof hear) {
      hear = listener;
      return () => {};
    },
  });
});
afterEach(() => vi.unstubAllGlobals());

test("a user who interrupts bots at work is heard out", () => {
  const { call, updateChat } = startCall();
  expect(call.view.get().phase).toBe("working");
  call.interrupt();
  updateChat({});
  expect(call.view.get().phase).toBe("listening");
  hear({ text: "wait", partial: false });
  updateChat({});
  expect(call.view.get().phase).toBe("working");
});

test("an answered question is asked again only if the answer did not arrive", async () => {
  const { call, updateChat } = startCall();
  updateChat({ messages: [QUESTION] });
  await vi.waitFor(() => expect(call.view.get().phase).toBe("listening"));
  hear({ text: "Monday", partial: false });
  updateChat({});
  expect(speak).toHaveBeenCalledTimes(1);

  answer.mock.lastCall?.[2]("The platform is down");
  await vi.waitFor(() => expect(speak).toHaveBeenCalledTimes(2));
  expect(speak).toHaveBeenLastCalledWith("Ann asks: Which day?", expect.anything());
});
