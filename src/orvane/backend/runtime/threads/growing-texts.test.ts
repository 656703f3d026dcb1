import { expect, test } from "vitest";
import { Conversation } from "./conversation";

/** "=" brings the whole text as an event, "r" as a reading, "+" the next words, and "c" another event stream. */
type Told = readonly ["=" | "r" | "+", string] | readonly ["c"];

test.each<{ case: string; told: readonly Told[]; text: string }>([
  {
    case: "a reading is ahead of the words that are on their way",
    told: [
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
    case: "a reading lags behind the words",
    told: [
      ["=", ""],
      ["+", "one "],
      ["+", "two "],
      ["r", "one "],
      ["+", "three "],
    ],
    text: "one two three ",
  },
  {
    case: "a stream begins in the middle, and the reading after that is ahead",
    told: [["r", "one "], ["c"], ["+", "three "], ["r", "one two three four "], ["+", "four "], ["+", "five "]],
    text: "one two three four five ",
  },
  {
    case: "a stream begins in the middle, and the reading after that lags behind",
    told: [["r", "one "], ["c"], ["+", "three "], ["+", "four "], ["r", "one two three "], ["+", "five "]],
    text: "one two three four five ",
  },
  {
    case: "a part is introduced after a reading has brought it",
    told: [
      ["r", "one two "],
      ["=", ""],
      ["+", "one "],
      ["+", "two "],
      ["+", "three "],
    ],
    text: "one two three ",
  },
  {
    case: "words repeat themselves",
    told: [
      ["=", ""],
      ["+", "ha "],
      ["r", "ha ha ha "],
      ["+", "ha "],
      ["+", "ha "],
      ["+", "ha "],
    ],
    text: "ha ha ha ha ",
  },
])("no word of a growing text is lost or doubled when $case", ({ told, text }) => {
  const conversation = new Conversation();
  const info = { id: "a", sessionID: "s", role: "assistant", time: { created: 1 } };
  const part = (whole: string) => ({ id: "p", messageID: "a", sessionID: "s", type: "text", text: whole });
  conversation.noteMessage(info);
  for (const [kind, words = ""] of told) {
    if (kind === "c") conversation.beginHearing();
    else if (kind === "+") conversation.appendText("a", "p", words);
    else if (kind === "=") conversation.notePart(part(words));
    else conversation.merge([{ info, parts: [part(words)] }]);
  }
  expect(conversation.find("a")?.parts.get("p")).toMatchObject({ text });
});

test("a reading puts what a late stream told first in its place, and events that it has overtaken undo nothing", () => {
  const conversation = new Conversation();
  const info = { id: "a", role: "assistant", time: { created: 1 } };
  const begun = (id: string) => ({ id, messageID: "a", type: "text", text: "", time: { start: 1 } });
  const ended = (id: string) => ({ ...begun(id), text: id, time: { start: 1, end: 2 } });
  conversation.notePart(ended("second"));
  conversation.notePart(ended("fourth"));
  conversation.merge([{ info, parts: ["first", "second", "third"].map(ended) }]);
  conversation.notePart(begun("third"));
  const texts = [...(conversation.find("a")?.parts.values() ?? [])].map((part) => part.type === "text" && part.text);
  expect(texts).toEqual(["first", "second", "third", "fourth"]);
});
