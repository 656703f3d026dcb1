import { createRoot } from "react-dom/client";
import { MainScreen } from "@/frame/MainScreen";
import type { StreamFrame } from "@/lib/records/frame";
import { AppStoreProvider } from "@/store";
import { fakeBot, fakeTask, fakeText } from "@/store/fake-records";

/** Streams a reply into a thread of so many messages, and answers how long the page's scripts took for each word. */
export type StreamReply = (messages: number, words: number) => Promise<readonly number[]>;

declare global {
  var streamReply: StreamReply;
}

const WORDS_IN_A_ROW = 4; // the backend tells the whole message again after so many
const threadId = "t";

let tell = (_frame: StreamFrame) => {};
const FRAME_MS = 16;
const LAST_FRAMES = 1000;

let waitingForFrame: FrameRequestCallback[] = [];
let frameAt = performance.now();
let bots = [fakeBot("b")];

globalThis.streamReply = async (count, words) => {
  replaceBrowserParts();
  const messages = Array.from({ length: count }, (_, index) =>
    fakeText(`m${index}`, {
      role: index % 2 ? "bot" : "user",
      text: `Message ${index} with some words that fill a line`,
      parentId: index ? `m${index - 1}` : null,
    }),
  );
  const parentId = messages.at(-1)?.id ?? null;
  bots = [
    fakeBot("b", {
      threadId,
      messages,
      activeLeafId: parentId,
      busy: true,
      tasks: [fakeTask(threadId, { busy: true })],
    }),
  ];
  const place = document.body.appendChild(document.createElement("div"));
  place.hidden = true; // only the scripts count, not the browser's layout
  const root = createRoot(place);
  root.render(
    <AppStoreProvider>
      <MainScreen />
    </AppStoreProvider>,
  );
  await new Promise((resolve) => setTimeout(resolve, 300));

  const times: number[] = [];
  let text = "";
  tell({ kind: "message", threadId, message: fakeText("reply", { text, parentId }) });
  for (let word = 1; word <= words; word++) {
    const delta = `word${word % 1000} `;
    text += delta;
    const startedAt = performance.now();
    tell({ kind: "runtime", event: { ...EVENT, type: "content.delta", streamKind: "assistant_text", delta } });
    if (word % WORDS_IN_A_ROW === 0) {
      tell({ kind: "message.patch", threadId, message: fakeText("reply", { text, parentId }) });
      tell({ kind: "thread", threadId, activeLeafId: "reply" });
    }
    await drawFrame();
    times.push(performance.now() - startedAt);
  }
  const isThere = () => place.textContent?.includes(text.trim());
  for (let frame = 0; frame < LAST_FRAMES && !isThere(); frame++) await drawFrame();
  if (!isThere()) throw new Error("The reply is not on the page");
  root.unmount();
  place.remove();
  return times;
};

/** A backend that only knows its bots, and frames that are drawn when told to, so that only work counts and no waiting. */
function replaceBrowserParts(): void {
  globalThis.requestAnimationFrame = (draw) => waitingForFrame.push(draw);
  const unanswered = new Promise<Response>(() => {});
  globalThis.fetch = (address) =>
    String(address).startsWith("/api/bots?") ? Promise.resolve(Response.json({ bots })) : unanswered;
  Object.assign(globalThis, { EventSource: InstantEventSource });
}

/** Draws the next frame, with all that it changes. */
async function drawFrame(): Promise<void> {
  const due = waitingForFrame;
  waitingForFrame = [];
  frameAt += FRAME_MS;
  for (const draw of due) draw(frameAt);
  const { port1, port2 } = new MessageChannel();
  await new Promise((resolve) => {
    port1.onmessage = resolve;
    port2.postMessage(undefined); // React's own work waits in the same queue, before this
  });
  port1.close();
}

class InstantEventSource {
  onmessage: ((event: { data: string; lastEventId: string }) => void) | undefined;

  constructor() {
    tell = (frame) => this.onmessage?.({ data: JSON.stringify({ ...frame, cursor: "1" }), lastEventId: "1" });
    queueMicrotask(() => tell({ kind: "hello", resumed: false }));
  }

  close(): void {}
}

const EVENT = {
  eventId: "",
  provider: "",
  providerInstanceId: "",
  threadId,
  createdAt: "",
  turnId: "",
  itemId: "",
} as const;
