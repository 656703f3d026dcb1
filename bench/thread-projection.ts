import { createBotRecord } from "../src/orvane/backend/runtime/bots/bot-record";
import { projectLiveMessages } from "../src/orvane/backend/runtime/projection/project-thread";
import { createLiveThread, type LiveThread } from "../src/orvane/backend/runtime/threads/live-threads";
import { type Benchmark, median } from "./benchmark";

const MESSAGES = 2000;
const WORDS = 200;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "projection: one new word in a thread of 2,000 messages against the first projection",
    limit: 0.1,
    async measure() {
      timeOf(() => projectLiveMessages(threadOf(MESSAGES)));
      const threads = Array.from({ length: 9 }, () => threadOf(MESSAGES));
      const first = median(threads.map((live) => timeOf(() => projectLiveMessages(live))));
      const [live = threadOf(MESSAGES)] = threads;
      const word = median(
        Array.from({ length: WORDS }, () => {
          live.conversation.appendText("last", "last-text", " word");
          return timeOf(() => projectLiveMessages(live));
        }),
      );
      return word / first;
    },
  },
];

/** A thread of questions and replies with one tool call each. The last reply is still streaming. */
function threadOf(length: number): LiveThread {
  const live = createLiveThread(createBotRecord({ project_id: "bot", name: "Ada" }), "thread");
  const createMessage = (id: string, at: number, role: string, parts: readonly object[]) => {
    const listed = parts.map((part, index) => ({ id: `${id}-${index}`, ...part }));
    live.conversation.mergeRuntimeMessages([
      { info: { id, role, time: { created: at, completed: at } }, parts: listed },
    ]);
  };
  const tool = {
    type: "tool",
    tool: "bash",
    state: { status: "completed", input: { command: "ls -la" }, output: "a" },
  };
  for (let at = 0; at < length; at += 2) {
    createMessage(`u${at}`, at, "user", [{ type: "text", text: "What is in this folder?" }]);
    createMessage(`a${at}`, at + 1, "assistant", [
      tool,
      { type: "text", text: "Zendrel found **one file**. ".repeat(20) },
    ]);
  }
  live.conversation.upsertRuntimeMessage({ id: "last", role: "assistant", time: { created: length } });
  live.conversation.upsertPart({ id: "last-text", messageID: "last", type: "text", text: "So" });
  return live;
}

function timeOf(work: () => unknown): number {
  const startedAt = performance.now();
  work();
  return performance.now() - startedAt;
}
