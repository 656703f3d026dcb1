import { fakeBot, fakeTask, fakeText } from "@/store/fake-records";
import { fakeMessages, settled, startFakeApp } from "./fake-app";

export interface ShownThread {
  streamReply(words: number): Promise<void>;
  /** Unmounts the app. Rejects if the streamed reply was never rendered. */
  close(): Promise<void>;
}

declare global {
  /** Renders a thread with this many messages, in which a reply has just started. */
  var showThread: (messages: number) => Promise<ShownThread>;
}

const DELTAS_PER_PATCH = 4; // the backend resends the whole message after this many deltas
const threadId = "t";

/** Callbacks of the fake `requestAnimationFrame`, which is stepped manually so that no idle time is measured. */
const waitingFrames = new Map<number, FrameRequestCallback>();
let frameCount = 0;
globalThis.requestAnimationFrame = (callback) => {
  frameCount += 1;
  waitingFrames.set(frameCount, callback);
  return frameCount;
};
globalThis.cancelAnimationFrame = (id) => waitingFrames.delete(id);

function runFrame(): void {
  const frames = [...waitingFrames.values()];
  waitingFrames.clear();
  for (const callback of frames) callback(performance.now());
}

globalThis.showThread = async (count) => {
  document.documentElement.dataset.reducedMotion = "true"; // turns off the gradual reveal of streamed text
  const messages = fakeMessages(count);
  const parentId = messages.at(-1)?.id ?? null;
  const bot = fakeBot("b", {
    threadId,
    messages,
    activeLeafId: parentId,
    busy: true,
    tasks: [fakeTask(threadId, { busy: true })],
  });
  const app = await startFakeApp([bot]);

  let text = "";
  app.emit({ kind: "message", threadId, message: fakeText("reply", { text, parentId }) });
  return { streamReply, close };

  async function streamReply(words: number): Promise<void> {
    for (let row = 0; row < words / DELTAS_PER_PATCH; row++) {
      for (let word = 0; word < DELTAS_PER_PATCH; word++) {
        const delta = `word${(row * DELTAS_PER_PATCH + word) % 1000} `;
        text += delta;
        app.emit({ kind: "runtime", event: { ...EVENT, type: "content.delta", streamKind: "assistant_text", delta } });
      }
      app.emit({ kind: "message.patch", threadId, message: fakeText("reply", { text, parentId }) });
      app.emit({ kind: "thread", threadId, activeLeafId: "reply" });
      runFrame();
      await settled();
    }
  }

  async function close(): Promise<void> {
    // The last word is not rendered yet, because it may be incomplete.
    const shown = text.slice(0, text.trim().lastIndexOf(" "));
    for (let frame = 0; !app.container.textContent?.includes(shown); frame++) {
      if (frame === 100) throw new Error("The reply is not on the page");
      runFrame();
      await settled();
    }
    app.unmount();
  }
};

const EVENT = {
  eventId: "",
  provider: "",
  providerInstanceId: "",
  threadId,
  createdAt: "",
  turnId: "",
  itemId: "",
} as const;
