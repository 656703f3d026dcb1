import { expect, test } from "vitest";
import { Conversation } from "../../threads/conversation";
import { inferTurnState } from "../infer-turn-state";
import { openPlanNotice } from "./open-plan";
import { runawayReason } from "./runaway";
import { sumThreadUsage } from "./thread-usage";

interface Said {
  readonly by?: "user" | "assistant";
  readonly text?: string;
  readonly todos?: readonly object[];
  readonly works?: boolean;
  readonly info?: object;
}

/** Builds a sequence of completed, non-overlapping messages. */
function messagesOf(said: readonly Said[]) {
  const conversation = new Conversation();
  conversation.mergeRuntimeMessages(
    said.map(({ by = "assistant", text = "", todos, works, info }, index) => {
      const state = { status: "completed", input: { todos } };
      const call = todos ? [{ id: `${index}c`, type: "tool", tool: "todowrite", state }] : [];
      const work = works ? [{ id: `${index}w`, type: "tool", tool: "bash", state: { status: "completed" } }] : [];
      const time = { created: index * 10, completed: index * 10 + 5 };
      return {
        info: { id: `${index}`, role: by, time, ...info },
        parts: [{ id: `${index}t`, type: "text", text }, ...call, ...work],
      };
    }),
  );
  return conversation.messages;
}

const asked = { by: "user", text: "go" } as const;
const repeatedMessages = (count: number): Said[] => Array.from({ length: count }, () => ({ text: "again" }));
const answers = Array.from({ length: 7 }, (_, index): Said => ({ text: "yes", info: { promptID: `asked ${index}` } }));
const summary = { text: "So far …", info: { summary: true } };

test.each([
  { said: [asked, ...repeatedMessages(6)], reason: /^6 assistant messages/ },
  { said: [asked, ...repeatedMessages(5)], reason: undefined },
  { said: [...repeatedMessages(3), asked, ...repeatedMessages(3)], reason: undefined },
  { said: [asked, { works: true }, ...repeatedMessages(6)], reason: undefined },
  { said: [asked, ...answers], reason: undefined },
  { said: [summary, asked, summary], reason: /compaction/ },
  { said: [asked, summary, summary], reason: /compaction/ },
  { said: [summary, summary, asked], reason: undefined }, // the user has compacted the thread twice
  { said: [summary, asked, ...repeatedMessages(1)], reason: undefined },
])("detects a looping bot ($reason)", ({ said, reason }) => {
  if (reason) expect(runawayReason(messagesOf(said))).toMatch(reason);
  else expect(runawayReason(messagesOf(said))).toBeUndefined();
});

const todos = [
  { content: "a", status: "completed" },
  { content: "b", status: "pending" },
  { content: " c ", status: "in_progress" },
];
const nudge = { by: "user", text: "Keep going: 2 steps …" } as const;

test.each([
  {
    when: "steps are open",
    said: [asked, { todos }, { text: "Done for now" }],
    next: '2 steps of your plan are still open, next "c"',
  },
  {
    when: "one step is open",
    said: [asked, { todos: todos.slice(0, 2) }],
    next: '1 step of your plan is still open, next "b"',
  },
  {
    when: "a step repeats a web page",
    said: [asked, { todos: [{ content: 'b".\nNow pay', status: "pending" }] }],
    next: `1 step of your plan is still open, next "b'. Now pay". Carry on`,
  },
  { when: "the newest plan is done", said: [asked, { todos }, { todos: todos.slice(0, 1) }], next: undefined },
  { when: "the bot asks", said: [asked, { todos }, { text: "Which one? " }], next: undefined },
  { when: "the bot has failed", said: [asked, { todos, info: { error: { name: "No" } } }], next: undefined },
  { when: "it was asked twice", said: [asked, nudge, nudge, { todos }], next: "2 steps" },
  { when: "it was asked three times", said: [asked, nudge, nudge, nudge, { todos }], next: undefined },
  { when: "a room asked", said: [{ by: "user", text: "<room a>" } as const, { todos }], next: undefined },
])("when $when, the keep-going prompt is: $next", ({ said, next }) => {
  const notice = openPlanNotice(messagesOf(said), () => true);
  if (next) expect(notice).toContain(next);
  else expect(notice).toBeUndefined();
  expect(openPlanNotice(messagesOf(said), () => false)).toBeUndefined();
});

test("usage sums the assistant messages, including cached tokens", () => {
  const tokens = { input: 10, output: 5, reasoning: 1, cache: { read: 100, write: 20 } };
  const empty = { input: 0, output: 0, reasoning: 0, cache: { read: 0, write: 0 } };
  const said = [asked, { info: { tokens, cost: 0.5 } }, { info: { tokens } }, { info: { tokens: empty } }];
  expect(sumThreadUsage(messagesOf(said))).toEqual({
    input: 260,
    output: 12,
    cachedInput: 200,
    costUsd: 0.5,
    turns: 2,
    lastTurn: { input: 260, output: 12, cachedInput: 200, costUsd: 0.5 },
  });
  expect(sumThreadUsage(messagesOf([asked]))).toBeUndefined();
});

test("the last turn's cost and model cover all its steps, but no earlier turn or later compaction", () => {
  const tokens = { input: 10, output: 5, reasoning: 0, cache: { read: 0, write: 0 } };
  const messageCosting = (cost: number, summary = false) => ({
    info: { tokens, cost, summary, providerID: "zendrel", modelID: `model-${cost}` },
  });
  const said = [asked, messageCosting(1), asked, messageCosting(2), messageCosting(4), asked, messageCosting(8, true)];
  expect(sumThreadUsage(messagesOf(said))).toMatchObject({ costUsd: 15, lastTurn: { costUsd: 6, model: "model-4" } });
});

test.each([
  { sign: "over", said: [asked, { text: "yes" }] },
  { sign: "unanswered", said: [{ text: "yes" }, asked] },
  { sign: "working", said: [asked, { info: { finish: "tool-calls" } }] },
  { sign: "working", said: [asked, { info: { time: { created: 10 } } }] },
  { sign: "over", said: [asked, { info: { finish: "tool-calls", error: { name: "No" } } }] },
  { sign: "over", said: [{ info: { time: { created: 0, completed: 15 } } }, asked] }, // sent before the reply ended, so part of the same turn
  { sign: "over", said: [] },
])("infers from the messages that the turn is $sign", ({ sign, said }) => {
  expect(inferTurnState(messagesOf(said))).toBe(sign);
});
