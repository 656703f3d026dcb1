import { fakeBot, fakeTask } from "@/store/fake-records";
import { type FakeApp, fakeMessages, startFakeApp, waitForPaint } from "./fake-app";

/** User actions on the test threads, each of which is identified by its message count. */
export interface ThreadScreen {
  /** Opens a thread. Returns the time until it is painted and the number of rendered messages. */
  open(length: number): Promise<{ readonly milliseconds: number; readonly rendered: number }>;
  /** Opens the settings dialog and closes it again. Returns the time until it is painted. */
  openSettings(): Promise<number>;
  /** Scrolls up to the first message, then back to the middle. */
  scrollThrough(length: number): Promise<void>;
  /** Scrolls up and down for the given number of frames. */
  scroll(frames: number): Promise<void>;
}

/** Frames between changes of scroll direction; few enough that the shortest thread does not reach its end. */
const FRAMES_PER_DIRECTION = 30;

/** Time to wait for the work triggered by scrolling to finish. */
const SETTLE_MS = 2000;

declare global {
  var startThreadScreen: (lengths: readonly number[]) => Promise<ThreadScreen>;
}

globalThis.startThreadScreen = async (lengths) => {
  const tasks = lengths.map((length) => fakeTask(`t${length}`, { title: `Thread of ${length}` }));
  const responses = lengths.map((length) => {
    const messages = fakeMessages(length, `m${length}-`);
    const bot = fakeBot("b", { threadId: `t${length}`, tasks, messages, activeLeafId: messages.at(-1)?.id ?? null });
    return [`POST /api/bots/b/tasks/t${length}`, JSON.stringify({ bot })] as const;
  });
  const empty = fakeTask("t", { title: "Empty" });
  const app = await startFakeApp(
    [fakeBot("b", { threadId: "t", tasks: [empty, ...tasks] })],
    Object.fromEntries(responses),
  );
  return threadScreen(app);
};

function threadScreen({ container, prepareResponses }: FakeApp): ThreadScreen {
  const rendered = (length: number) => container.querySelectorAll(`[data-mid^="m${length}-"]`).length;
  const column = () => container.querySelector("[role=log]") ?? container;
  return {
    async open(length) {
      const rows = [...container.querySelectorAll("button")];
      prepareResponses();
      const startedAt = performance.now();
      rows.find(({ textContent }) => textContent === `Thread of ${length}`)?.click();
      while (rendered(length) === 0) await waitForPaint();
      return { milliseconds: performance.now() - startedAt, rendered: rendered(length) };
    },
    async openSettings() {
      container.querySelector<HTMLElement>("[data-account-menu] button")?.click();
      await waitForPaint();
      const items = [...document.querySelectorAll<HTMLElement>("[role=menuitem]")];
      const closeButton = () => document.querySelector<HTMLElement>('[aria-label="Close settings"]');
      const startedAt = performance.now();
      items.find(({ textContent }) => textContent === "Settings")?.click();
      do await waitForPaint();
      while (!closeButton());
      const milliseconds = performance.now() - startedAt;
      closeButton()?.click();
      await waitForPaint();
      return milliseconds;
    },
    async scrollThrough(length) {
      while (!container.querySelector(`[data-mid="m${length}-0"]`)) {
        column().dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
        column().scrollTop = 0;
        await waitForPaint();
      }
      column().scrollTop = column().scrollHeight / 2;
      await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
    },
    async scroll(frames) {
      for (let frame = 0; frame < frames; frame++) {
        column().scrollTop += frame % (2 * FRAMES_PER_DIRECTION) < FRAMES_PER_DIRECTION ? -30 : 30;
        await waitForPaint();
      }
    },
  };
}
