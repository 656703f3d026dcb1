import { fakeBot, fakeTask, fakeText } from "@/store/fake-records";
import { fakeTalk, settled, startFakeApp } from "./fake-app";

export interface ShownThread {
  streamReply(words: number): Promise<void>;
  /** Unmounts the app. Rejects if the streamed reply was never rendered. */
  close(): Promise<void>;
}

declare global {
  /** Renders a thread with this many messages, in which a reply has just started. */
  var showThread: (messages: number) => Promise<ShownThread>;
}

const WORDS_IN_A_ROW = 4; // the backend resends the whole message after this many deltas
const threadId = "t";

/** Callbacks of the fake `requestAnimationFrame`, which is stepped manually so that no idle time is measured. */
const waitingFrames = new Map<number, FrameRequestCallback>();
let frameCount = 0;
globalThis.requestAnimationFrame = (draw) => {
  frameCount += 1;
  waitingFrames.set(frameCount, draw);
  return frameCount;
};
globalThis.cancelAnimationFrame = (id) => waitingFrames.delete(id);

function drawFrame(): void {
  const frames = [...waitingFrames.values()];
  waitingFrames.clear();
  for (const draw of frames) draw(performance.now());
}

globalThis.showThread = async (count) => {
  document.documentElement.dataset.reducedMotion = "true"; // turns off the gradual reveal of streamed text
  const messages = fakeTalk(count);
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
  app.tell({ kind: "message", threadId, message: fakeText("reply", { text, parentId }) });
  return { streamReply, close };

  async function streamReply(words: number): Promise<void> {
    for (let row = 0; row < words / WORDS_IN_A_ROW; row++) {
      for (let word = 0; word < WORDS_IN_A_ROW; word++) {
        const delta = `word${(row * WORDS_IN_A_ROW + word) % 1000} `;
        text += delta;
        app.tell({ kind: "runtime", event: { ...EVENT, type: "content.delta", streamKind: "assistant_text", delta } });
      }
      app.tell({ kind: "message.patch", threadId, message: fakeText("reply", { text, parentId }) });
      app.tell({ kind: "thread", threadId, activeLeafId: "reply" });
      drawFrame();
      await settled();
    }
  }

  async function close(): Promise<void> {
    // The last word is not rendered yet, because it may be incomplete.
    const shown = text.slice(0, text.trim().lastIndexOf(" "));
    for (let frame = 0; !app.place.textContent?.includes(shown); frame++) {
      if (frame === 100) throw new Error("The reply is not on the page");
      drawFrame();
      await settled();
    }
    app.end();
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
