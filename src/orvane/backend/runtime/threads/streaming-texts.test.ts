import { expect, test } from "vitest";
import { Conversation } from "./conversation";

/** Steps: "=" is an event with the whole text, "r" a history fetch, "+" a delta, and "c" a new stream connection. */
type Step = readonly ["=" | "r" | "+", string] | readonly ["c"];

test.each<{ case: string; steps: readonly Step[]; text: string }>([
  {
    case: "a fetch is ahead of the deltas in flight",
    steps: [
      ["=", ""],
      ["+", "one "],
      ["r", "one two three "],
      ["+", "two "],
      ["+", "three "],
      ["+", "four "],
    ],
    text: "one two three four ",
  },
  {
    case: "a fetch lags behind the deltas",
    steps: [
      ["=", ""],
      ["+", "one "],
      ["+", "two "],
      ["r", "one "],
      ["+", "three "],
    ],
    text: "one two three ",
  },
  {
    case: "a stream begins in the middle, and the fetch after that is ahead",
    steps: [["r", "one "], ["c"], ["+", "three "], ["r", "one two three four "], ["+", "four "], ["+", "five "]],
    text: "one two three four five ",
  },
  {
    case: "a stream begins in the middle, and the fetch after that lags behind",
    steps: [["r", "one "], ["c"], ["+", "three "], ["+", "four "], ["r", "one two three "], ["+", "five "]],
    text: "one two three four five ",
  },
  {
    case: "a part is introduced after a fetch has brought it",
    steps: [
      ["r", "one two "],
      ["=", ""],
      ["+", "one "],
      ["+", "two "],
      ["+", "three "],
    ],
    text: "one two three ",
  },
  {
    case: "deltas repeat",
    steps: [
      ["=", ""],
      ["+", "ha "],
      ["r", "ha ha ha "],
      ["+", "ha "],
      ["+", "ha "],
      ["+", "ha "],
    ],
    text: "ha ha ha ha ",
  },
])("streaming text is neither lost nor duplicated when $case", ({ steps, text }) => {
  const conversation = new Conversation();
  const info = { id: "a", sessionID: "s", role: "assistant", time: { created: 1 } };
  const part = (whole: string) => ({ id: "p", messageID: "a", sessionID: "s", type: "text", text: whole });
  conversation.upsertRuntimeMessage(info);
  for (const [kind, words = ""] of steps) {
    if (kind === "c") conversation.resetStreamingTexts();
    else if (kind === "+") conversation.appendText("a", "p", words);
    else if (kind === "=") conversation.upsertPart(part(words));
    else conversation.mergeRuntimeMessages([{ info, parts: [part(words)] }]);
  }
  expect(conversation.find("a")?.parts.get("p")).toMatchObject({ text });
});

test("a history fetch fixes the order of parts from a late stream, and stale events undo nothing", () => {
  const conversation = new Conversation();
  const info = { id: "a", role: "assistant", time: { created: 1 } };
  const startedPart = (id: string) => ({ id, messageID: "a", type: "text", text: "", time: { start: 1 } });
  const finishedPart = (id: string) => ({ ...startedPart(id), text: id, time: { start: 1, end: 2 } });
  conversation.upsertPart(finishedPart("second"));
  conversation.upsertPart(finishedPart("fourth"));
  conversation.mergeRuntimeMessages([{ info, parts: ["first", "second", "third"].map(finishedPart) }]);
  conversation.upsertPart(startedPart("third"));
  const texts = [...(conversation.find("a")?.parts.values() ?? [])].map((part) => part.type === "text" && part.text);
  expect(texts).toEqual(["first", "second", "third", "fourth"]);
});
