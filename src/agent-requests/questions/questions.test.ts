import { expect, test } from "vitest";
import type { AskedQuestion } from "@/lib/records/card";
import { cardOptions, isSpentCard } from "./card-options";
import { composeQuestionAnswer, NO_ANSWER, pickOption, pickOther, questionAnswerBody } from "./question-answers";

test("options are deduplicated and limited to six", () => {
  const optionTexts = (options: string[]) => cardOptions({ options }).map(({ letter, text }) => `${letter} ${text}`);
  expect(optionTexts(["Yes", " Yes ", "No", ""])).toEqual(["A Yes", "B No"]);
  expect(optionTexts(["1", "2", "3", "4", "5", "6", "7"])).toHaveLength(6);
});

test("a user message makes suggested replies obsolete, but not a pending request", () => {
  const plain = { title: "Start?", subtitle: "", options: ["Yes"] };
  const row = { id: "card", role: "bot", kind: "options", at: 1, card: plain } as const;
  const said = { id: "said", role: "user", kind: "text", text: "Hi", at: 2 } as const;
  expect(isSpentCard(row, [said, row])).toBe(false);
  expect(isSpentCard(row, [row, said])).toBe(true);
  expect(isSpentCard({ ...row, card: { ...plain, requestId: "r" } }, [row, said])).toBe(false);
});

test("answers are composed in the order picked, with the custom text last", () => {
  const options = [{ label: "A" }, { label: "B" }];
  const one: AskedQuestion = { question: "Which?", options };
  const several: AskedQuestion = { question: "Who?", multiSelect: true, options };
  const picked = pickOption(pickOption(NO_ANSWER, several, "B"), several, "A");
  const both = { ...pickOther(picked, several), custom: " x " };
  const changed = pickOther(pickOption(NO_ANSWER, one, "A"), one);
  expect(composeQuestionAnswer([one, several], [{ ...changed, custom: "  " }, both])).toBe(
    "The user answered your questions.\n\nQ: Who?\nA: B, A, x",
  );
  expect(questionAnswerBody(composeQuestionAnswer([one], [pickOption(changed, one, "B")]))).toBe("Q: Which?\nA: B");
  expect(composeQuestionAnswer([one], [changed])).toBe("");
});
