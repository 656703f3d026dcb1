import { expect, test } from "vitest";
import type { ActivityMessage, ChatMessage, TextMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { anchorWithin } from "./block-marks";
import { runSummary, visitedSites } from "./run-summary";
import { createBlockCutter } from "./transcript-blocks";
import { chatTranscriptRows, groupTranscriptRows } from "./transcript-rows";

const NOON = new Date(2026, 0, 5, 12).getTime();

const userMessage = (id: string, at = 0): TextMessage => ({ id, role: "user", kind: "text", text: id, at: NOON + at });
const botMessage = (id: string, fields: Partial<TextMessage> = {}): TextMessage => {
  return { id, role: "bot", kind: "text", text: id, at: NOON, turnId: "t", ...fields };
};
const toolCall = (id: string, tool: Partial<ToolCall> = {}, at = 0): ActivityMessage => {
  return { id, role: "bot", kind: "activity", at: NOON + at, turnId: "t", tool: { name: "bash", ok: true, ...tool } };
};

/** Summarises rows: "1" for a message, "run(1 2)" and "Worked(1 2)" for collapsed groups. */
function describeRows(messages: readonly ChatMessage[], anchorId?: string): string {
  return chatTranscriptRows(messages, anchorId)
    .map((row) => {
      if (row.kind === "message") return row.message.id;
      return `${row.kind === "turn" ? row.label : row.kind}(${row.messages.map(({ id }) => id).join(" ")})`;
    })
    .join(" ");
}

test("a finished turn collapses into progress texts, tool runs and the final reply", () => {
  const end = botMessage("end", { turnTerminal: true, at: NOON + 61_000 });
  const turn = [
    userMessage("q"),
    toolCall("a"),
    botMessage("p1"),
    toolCall("b"),
    toolCall("c"),
    botMessage("p2"),
    toolCall("d"),
    end,
  ];
  expect(describeRows(turn)).toBe("q a Worked for 1m 01s(p1 p2) run(b c d) end");
  expect(describeRows(turn, "q")).toBe("q a p1 b c p2 d end");
  expect(describeRows([userMessage("q"), end])).toBe("q end");
});

test.each(["Stopped", "⚠ Out of tea"])("the text of a turn that ended with %j stays visible", (text) => {
  expect(describeRows([userMessage("q"), botMessage("p"), botMessage("m:error", { text, turnTerminal: true })])).toBe(
    "q p m:error",
  );
});

test("rows before the anchor stay collapsed, also when the anchor is not rendered", () => {
  const transcript = [toolCall("a"), toolCall("b"), userMessage("q"), toolCall("c"), toolCall("d")];
  expect(describeRows(transcript.slice(0, 2), anchorWithin(transcript.slice(0, 2), transcript, "q"))).toBe("run(a b)");
  expect(describeRows(transcript.slice(3), anchorWithin(transcript.slice(3), transcript, "q"))).toBe("c d");
});

test.each([
  { what: "a failed call", between: toolCall("x", { ok: false }) },
  { what: "a running call", between: toolCall("x", { ok: undefined }) },
  { what: "a written memory", between: toolCall("x", { name: "write", input: "/workspace/.zendrel/memory/a.md" }) },
  { what: "another day", between: toolCall("x", {}, 13 * 3_600_000) },
])("$what ends a run", ({ between }) => {
  expect(describeRows([toolCall("a"), toolCall("b"), between, toolCall("c", {}, 13 * 3_600_000)])).toMatch(
    /^run\(a b\) /,
  );
});

test("a run's summary lists its tools, subagents and visited sites", () => {
  const labels = ["Read", "Read", "Edit", "Write", "Open", "Read"];
  expect(runSummary(labels.map((spoken, index) => toolCall(String(index), { spoken })))).toBe(
    "6 steps · Read ×3, Edit, Write +1 more",
  );
  const helpers = [toolCall("1", { name: "oc-task" }), toolCall("2", { name: "mcp__x__task" }, 61_000)];
  expect(runSummary(helpers)).toBe("Ran 2 subagents · 2 done · 1m 01s");
  const pages = ["https://www.tea.example/a", "tea.example/b", "localhost:3000", "no page"];
  expect(visitedSites(pages.map((summary) => toolCall(summary, { name: "web_fetch", summary })))).toEqual([
    "tea.example",
  ]);
});

test("blocks keep their identity when messages are prepended or appended", () => {
  const talk = Array.from({ length: 200 }, (_, index) =>
    index % 2 ? botMessage(`${index}`) : userMessage(`${index}`),
  );
  const cut = createBlockCutter();
  const first = cut(talk.slice(100, 190), talk[99]);
  expect(first.flatMap(({ messages }) => messages)).toEqual(talk.slice(100, 190));
  expect(first.length).toBeGreaterThan(1);

  const more = cut(talk.slice(60), talk[59]);
  expect(more.flatMap(({ messages }) => messages)).toEqual(talk.slice(60));
  expect(more).toEqual(expect.arrayContaining(first.slice(0, -1)));
  for (const block of first.slice(0, -1)) expect(more).toContain(block);

  const grown = talk.slice(60).with(-1, botMessage("199", { text: "and more" }));
  expect(cut(grown, talk[59]).slice(0, -1)).toEqual(more.slice(0, -1));
});

test("the first loaded block keeps its key when older messages are loaded, page by page", () => {
  const talk = Array.from({ length: 150 }, (_, index) =>
    index % 2 ? botMessage(`${index}`) : userMessage(`${index}`),
  );
  const cut = createBlockCutter();
  const keys = [100, 50, 0].map((start) => {
    const blocks = cut(talk.slice(start), undefined);
    expect(new Set(blocks.map(({ key }) => key)).size).toBe(blocks.length);
    return new Map(blocks.map(({ key, messages }) => [messages[0]?.id, key]));
  });
  for (const later of keys.slice(1)) expect(later.get("100")).toBe(keys[0]?.get("100"));
  expect(keys[2]?.get("50")).toBe(keys[1]?.get("50"));
});

test("another version of a user message keeps the block's key", () => {
  const cut = createBlockCutter();
  const [before] = cut([userMessage("q"), botMessage("a")], botMessage("earlier"));
  const [after] = cut([userMessage("another q"), botMessage("b")], botMessage("earlier"));
  expect(after?.key).toBe(before?.key);
});

test("a long exchange between bots collapses up to its last answer; errors and reasoning end it", () => {
  const messageFrom = (botId: string, id: string, fields: Partial<TextMessage> = {}): TextMessage =>
    botMessage(id, { from: { botId, name: botId, color: "" }, ...fields });
  const thought = toolCall("thought", { name: "reasoning" });
  const describeGroupRows = (...messages: ChatMessage[]) =>
    groupTranscriptRows(messages, true)
      .map((row) => (row.kind === "message" ? row.message.id : `${row.kind}(${row.messages.map(({ id }) => id)})`))
      .join(" ");
  const [one, two, three] = [messageFrom("a", "1"), messageFrom("b", "2"), messageFrom("a", "3")];
  expect(describeGroupRows(one, two, messageFrom("b", "2b"), three, messageFrom("b", "4"), messageFrom("b", "5"))).toBe(
    "exchange(1,2,2b,3) 4 5",
  );
  expect(describeGroupRows(one, two, three, thought, messageFrom("b", "4"))).toBe("1 2 3 thought 4");
  expect(
    describeGroupRows(
      one,
      messageFrom("a", "1b"),
      two,
      messageFrom("b", "2b"),
      messageFrom("c", "3"),
      messageFrom("c", "4"),
    ),
  ).toBe("1 1b 2 2b 3 4");
  expect(
    describeGroupRows(messageFrom("a", "1"), messageFrom("a", "2"), messageFrom("a", "3"), messageFrom("b", "4")),
  ).toBe("1 2 3 4");
  expect(describeGroupRows(messageFrom("a", "1"), messageFrom("b", "2"), messageFrom("a", "3"))).toBe("1 2 3");
  expect(
    describeGroupRows(
      messageFrom("a", "1"),
      messageFrom("b", "2"),
      userMessage("q"),
      messageFrom("a", "3"),
      messageFrom("b", "4"),
    ),
  ).toBe("1 2 q 3 4");
  expect(
    describeGroupRows(
      messageFrom("a", "1"),
      messageFrom("b", "2"),
      messageFrom("a", "r:err:1"),
      messageFrom("b", "4"),
      messageFrom("a", "5"),
    ),
  ).toBe("1 2 r:err:1 4 5");
});
