import type { Group } from "@/lib/records/group";
import type { TextMessage } from "@/lib/records/message";
import { fakeBot, fakeTask, fakeText } from "@/store/fake-records";
import { type FakeApp, fakeMessages, startFakeApp, waitForTasks } from "./fake-app";

export interface ShownThread {
  streamReply(words: number): Promise<void>;
  /** Unmounts the app. Rejects if the streamed reply was never rendered. */
  close(): Promise<void>;
}

declare global {
  /** Shows a thread of a bot or a group chat with this many messages, in which a reply has just started. */
  var showThread: (messages: number, owner?: "bot" | "group") => Promise<ShownThread>;
}

const DELTAS_PER_PATCH = 4; // After this many deltas, the backend sends the whole message again.
const threadId = "t";

/** Callbacks of the fake `requestAnimationFrame`, which is stepped manually so that no idle time is measured. */
const waitingFrames = new Map<number, FrameRequestCallback>();
let frameCount = 0;
const requestRealFrame = requestAnimationFrame.bind(globalThis);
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

globalThis.showThread = async (count, owner = "bot") => {
  document.documentElement.dataset.reducedMotion = "true"; // Disables the gradual display of streamed text.
  return owner === "bot" ? showBotThread(count) : showGroupThread(count);
};

async function showBotThread(count: number): Promise<ShownThread> {
  const messages = fakeMessages(count);
  const parentId = messages.at(-1)?.id ?? null;
  const bot = fakeBot("b", {
    threadId,
    messages,
    activeLeafId: parentId,
    busy: true,
    tasks: [fakeTask(threadId, { busy: true })],
  });
  return addEmptyReply(await startFakeApp([bot]), { parentId });
}

const MEMBER_IDS = ["b0", "b1", "b2", "b3", "b4"];

async function showGroupThread(count: number): Promise<ShownThread> {
  const senders = MEMBER_IDS.map((botId) => ({ botId, name: botId, color: "green", threadId: `seat of ${botId}` }));
  const messages = fakeMessages(count).map(({ parentId: _, ...message }, index) =>
    message.role === "bot" ? { ...message, from: senders[index % senders.length] } : message,
  );
  const group: Group = {
    id: "g",
    threadId,
    tasks: [{ threadId, title: "Talk", createdAt: 1 }],
    name: "The group",
    memberIds: MEMBER_IDS,
    defaultResponder: { kind: "everyone" },
    bulletin: "",
    unread: false,
    createdAt: 1,
    busyBotId: "b0",
    working: true,
    setupCompletedAt: 1,
    setupSkippedAt: null,
    messages,
    hasMore: false,
  };
  const bots = MEMBER_IDS.map((id) => fakeBot(id));
  const app = await startFakeApp(bots, {}, [group]);
  const isGroupRow = ({ textContent }: Element) => textContent?.includes("The group") === true;
  [...app.container.querySelectorAll("button")]
    .find(isGroupRow)
    ?.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  while (!app.container.querySelector('[role=log][aria-label="Group chat The group"]')) {
    runFrame();
    await waitForTasks();
  }
  return addEmptyReply(app, { from: senders[0] });
}

/** Adds an empty reply to the open thread. The returned `streamReply` streams text into it. */
function addEmptyReply(app: FakeApp, fields: Pick<TextMessage, "parentId" | "from">): ShownThread {
  let text = "";
  app.emit({ kind: "message", threadId, message: fakeText("reply", { text, ...fields }) });
  return { streamReply, close };

  async function streamReply(words: number): Promise<void> {
    for (let row = 0; row < words / DELTAS_PER_PATCH; row++) {
      for (let word = 0; word < DELTAS_PER_PATCH; word++) {
        const delta = `word${(row * DELTAS_PER_PATCH + word) % 1000} `;
        text += delta;
        app.emit({ kind: "runtime", event: { ...EVENT, type: "content.delta", streamKind: "assistant_text", delta } });
      }
      app.emit({ kind: "message.patch", threadId, message: fakeText("reply", { text, ...fields }) });
      if (!fields.from) app.emit({ kind: "thread", threadId, activeLeafId: "reply" });
      runFrame();
      await waitForTasks();
      // Paint exactly once per message. Otherwise, a slow machine would paint more often and seem to work more.
      await new Promise(requestRealFrame);
      await waitForTasks();
    }
  }

  async function close(): Promise<void> {
    // Omit the last word, which is not rendered yet because it may be incomplete.
    const shown = text.slice(0, text.trim().lastIndexOf(" "));
    for (let frame = 0; !app.container.textContent?.includes(shown); frame++) {
      if (frame === 100) throw new Error("The reply is not on the page");
      runFrame();
      await waitForTasks();
    }
    app.unmount();
  }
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
