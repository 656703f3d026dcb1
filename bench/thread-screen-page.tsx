import { fakeBot, fakeTask } from "@/store/fake-records";
import { type FakeApp, fakeTalk, settled, startFakeApp } from "./fake-app";

/** What a person does with threads of these lengths. */
export interface ThreadScreen {
  /** Answers how long it takes until the thread is painted, and how many of its messages are drawn then. */
  open(length: number): Promise<{ readonly milliseconds: number; readonly drawn: number }>;
  /** Goes up to the first message, and half the way back. */
  scrollThrough(length: number): Promise<void>;
  /** Scrolls up and down for so many frames. */
  scroll(frames: number): Promise<void>;
}

/** Frames until the scrolling turns round, so that the shortest thread is not at its end before. */
const STRETCH = 30;

/** Until nothing more follows from what the person did. */
const REST_MS = 2000;

declare global {
  var startThreadScreen: (lengths: readonly number[]) => Promise<ThreadScreen>;
}

globalThis.startThreadScreen = async (lengths) => {
  const tasks = lengths.map((length) => fakeTask(`t${length}`, { title: `Thread of ${length}` }));
  const answers = lengths.map((length) => {
    const messages = fakeTalk(length, `m${length}-`);
    const bot = fakeBot("b", { threadId: `t${length}`, tasks, messages, activeLeafId: messages.at(-1)?.id ?? null });
    return [`POST /api/bots/b/tasks/t${length}`, JSON.stringify({ bot })] as const;
  });
  const empty = fakeTask("t", { title: "Empty" });
  const app = await startFakeApp(
    [fakeBot("b", { threadId: "t", tasks: [empty, ...tasks] })],
    Object.fromEntries(answers),
  );
  return threadScreen(app);
};

function threadScreen({ place }: FakeApp): ThreadScreen {
  const drawn = (length: number) => place.querySelectorAll(`[data-mid^="m${length}-"]`).length;
  const column = () => place.querySelector("[role=log]") ?? place;
  return {
    async open(length) {
      const rows = [...place.querySelectorAll("button")];
      const startedAt = performance.now();
      rows.find(({ textContent }) => textContent === `Thread of ${length}`)?.click();
      while (drawn(length) === 0) await painted();
      return { milliseconds: performance.now() - startedAt, drawn: drawn(length) };
    },
    async scrollThrough(length) {
      while (!place.querySelector(`[data-mid="m${length}-0"]`)) {
        column().dispatchEvent(new WheelEvent("wheel", { deltaY: -100 }));
        column().scrollTop = 0;
        await painted();
      }
      column().scrollTop = column().scrollHeight / 2;
      await new Promise((resolve) => setTimeout(resolve, REST_MS));
    },
    async scroll(frames) {
      for (let frame = 0; frame < frames; frame++) {
        column().scrollTop += frame % (2 * STRETCH) < STRETCH ? -30 : 30;
        await painted();
      }
    },
  };
}

/** The next frame has been drawn, and all that followed from it is done. */
async function painted(): Promise<void> {
  await new Promise(requestAnimationFrame);
  await settled();
}
