import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { fakeBot, fakeSteps, fakeTask, fakeText } from "@/store/fake-records";
import { renderRunReplayPage } from "./replay-page";
import { collectRunReplay, replayFileName } from "./run-replay";
import { runStats, summarizeRun } from "./run-stats";

const toolMessage = (tool: ToolCall): ChatMessage => ({ id: tool.name, role: "bot", at: 0, kind: "activity", tool });

const MESSAGES = [
  fakeText("greeting"),
  toolMessage({ name: "earlier" }),
  fakeText("ask", { role: "user", text: 'Go <attached-file path="/a.csv" />', at: 1000 }),
  toolMessage({ name: "reasoning" }),
  toolMessage({ name: "bash", summary: "<b> --token abc", screen: 'data:,"><script>' }),
  fakeText("steer", { role: "user", steered: true, text: "Faster", at: 3000 }),
  toolMessage({ name: "error: no", ok: false }),
  fakeText("reply", { text: "Done", at: 4000, endedAt: 9000 }),
];

test("the footer counts a run's tool steps, also those before a steer; its replay also lists failed ones, with all text escaped", () => {
  expect(runStats(MESSAGES, "reply")).toEqual({ ms: 8000, steps: 1 });
  expect(runStats(MESSAGES, "greeting")).toBeUndefined();
  const replay = collectRunReplay("<b>Ada", MESSAGES, "reply");
  const page = replay ? renderRunReplayPage(replay) : "";
  expect(page).toContain("2 steps");
  expect(page).toContain("Go [file]\n\nFaster</p>");
  expect(page).toContain('error: no <span class="failed">');
  expect(page).toContain('<img src="data:,&quot;&gt;&lt;script&gt;" alt="Screenshot at step 1">');
  expect(page).toContain("<code>&lt;b&gt; --token «redacted 3 chars»</code>");
  expect(page).not.toContain("<b>Ada");
  expect(replayFileName("Ada Bot!")).toBe("ada-bot--replay.html");
});

test("the footer names a model and cost only below the version of a reply that they belong to", () => {
  const ask = (id: string) => fakeText(id, { role: "user" });
  const [step] = fakeSteps([{ name: "bash" }]);
  const version = (id: string) =>
    [ask(id), { ...step, id: `${id}s`, parentId: id }, fakeText(`${id}r`, { parentId: `${id}s` })] as ChatMessage[];
  const usage = { input: 1, output: 1, turns: 1, lastTurn: { input: 1, output: 1, model: "new-model", costUsd: 2 } };
  const messages = [...version("old"), ...version("new")];
  const bot = fakeBot("b", { threadId: "t", tasks: [fakeTask("t", { usage })], messages });
  const footerOf = (id: string) => summarizeRun({ ...bot, activeLeafId: id }, id);
  expect(footerOf("newr")).toMatchObject({ steps: 1, model: "new-model", cost: 2 });
  expect(footerOf("oldr")).toMatchObject({ steps: 1, model: undefined, cost: 0 });
});
