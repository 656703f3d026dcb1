import { expect, test } from "vitest";
import { answerQuestions } from "./judge";

const question = (truth: string) => ({ type: "noul" as const, instructions: "", criteria: { true: truth, false: "" } });

const CONTROLS = [
  'link "Checkout"',
  'button "Add to cart" at "Blue mug"',
  'button "Add to cart" at "Red plate"',
  'link "Imprint"',
];

test("a long page and a long question do not hold up the platform", () => {
  const words = Array.from({ length: 100_000 }, (_, index) => `w${index}`).join(" ");
  const before = process.cpuUsage();
  const state = { page: { title: "", text: words } };
  expect(answerQuestions({ model: "", state, questions: { same: question(words) } })).toEqual({ same: { noul: 1 } });
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test.each([
  { steps: [], best: 'button "Add to cart" at "Blue mug"' },
  { steps: ['click button "Add to cart" at "Blue mug"'], best: 'link "Checkout"' },
  { steps: ['click button "Add to cart" at "Blue mug"', 'click link "Checkout"'], best: "Everything is done" },
])("finds the next step after $steps", ({ steps, best }) => {
  const questions = Object.fromEntries([...CONTROLS, "Everything is done"].map((truth) => [truth, question(truth)]));
  const goal = "Add the blue mug to the cart, then check out";
  const answers = answerQuestions({ model: "", state: { page: { title: "Shop", text: "" }, goal, steps }, questions });
  const [first] = Object.entries(answers).sort(([, one], [, other]) => other.noul - one.noul);
  expect(first?.[0]).toBe(best);
});
