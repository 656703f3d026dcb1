import { expect, test } from "vitest";
import { firstLineSentence } from "./first-line-sentence";

test.each([
  ["\n Runs v1.2 of the books. Never guesses.\nMore.", "Runs v1.2 of the books."],
  ["No end here\nBut here.", "No end here"],
  ["x".repeat(300), "x".repeat(200)],
])("takes the first sentence of the first line (%#)", (text, sentence) => {
  expect(firstLineSentence(text)).toBe(sentence);
});
