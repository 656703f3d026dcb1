import { storePanelView } from "@/lib/computer/panel-view";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { fakeBot, fakeSteps, fakeTask, fakeText } from "@/store/fake-records";
import { fakeMessages, startFakeApp, waitForPaint } from "./fake-app";

/** The app with a thread of 2,000 rows whose bot is working. */
export interface LiveThread {
  addSteps(count: number): Promise<void>;
  streamWords(count: number): Promise<void>;
  unmount(): void;
}

const ROWS = 2000;
const THREAD_ID = "t";
/** Hides tool calls in the thread, so that only the desktop shows them: their rows take longer to paint than text. */
const CONFIG = {
  features: { showToolCalls: false },
  vps: {},
  browserEngine: { kind: "unavailable" },
  onboarding: { completedAt: new Date().toISOString() },
};

declare global {
  var startLiveThread: (steps: number, isWatched: boolean) => Promise<LiveThread>;
}

/** Creates a tool call. Consecutive calls use different windows, so that the step bar cannot group them. */
function toolAt(index: number): ToolCall {
  if (index % 2) return { name: "bash", ok: true, input: `echo ${index}`, output: `${index}` };
  return { name: "write", ok: true, input: `file-${index % 6}.txt\n\nText ${index}` };
}

globalThis.startLiveThread = async (stepCount, isWatched) => {
  const steps = fakeSteps(Array.from({ length: stepCount + 100 }, (_, index) => toolAt(index)));
  const rows = [...fakeMessages(ROWS - stepCount - 1), fakeText("request", { role: "user" }), ...steps];
  const chained = rows.map((row, index): ChatMessage => ({ ...row, parentId: rows[index - 1]?.id ?? null }));
  const messages = chained.slice(0, ROWS);
  const upcoming = chained.slice(ROWS);
  const tasks = [fakeTask(THREAD_ID, { busy: true, activity: "working" })];
  const bot = fakeBot("b", { threadId: THREAD_ID, tasks, busy: true, messages, activeLeafId: messages.at(-1)?.id });
  const app = await startFakeApp([bot], { "GET /api/config": JSON.stringify(CONFIG) });
  if (isWatched) {
    storePanelView(bot.id, "live");
    app.container.querySelector<HTMLElement>(`button[aria-label="Bot's computer"]`)?.click();
    while (!app.container.querySelector(".portal-window")) await waitForPaint();
  }
  return {
    async addSteps(count) {
      for (const message of upcoming.splice(0, count)) {
        app.emit({ kind: "message", threadId: THREAD_ID, message });
        await waitForPaint();
      }
    },
    async streamWords(count) {
      let text = "";
      for (let word = 0; word < count; word++) {
        text += word % 40 ? "word " : "\n\nWord ";
        const message = fakeText("reply", { text, parentId: messages.at(-1)?.id ?? null });
        app.emit({ kind: word === 0 ? "message" : "message.patch", threadId: THREAD_ID, message });
        await waitForPaint();
      }
      if (!app.container.textContent.includes("Word word")) throw new Error("The reply is not shown");
    },
    unmount: app.unmount,
  };
};
