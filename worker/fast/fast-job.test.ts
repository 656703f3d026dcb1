import { expect, test } from "vitest";
import { type FastJob, runFastJob } from "./fast-job";
import { isIrreversible } from "./irreversible";
import type { FastControl, Surface, View } from "./surface";

test.each([
  ["button", "Place order", true],
  ["button", "Pay €12", true],
  ["button", "Jetzt zahlungspflichtig bestellen", true],
  ["button", "Bestellung aufgeben", true],
  ["button", "Bestellung ansehen", false],
  ["button", "Delete account", true],
  ["button", "Payer 12 €", true],
  ["button", "Realizar pedido", true],
  ["button", "Надіслати", true],
  ["button", "注文を確定する", true],
  ["button", "立即购买", true],
  ["menuitem", "संदेश हटाएँ", true],
  ["link", "Delete", true],
  ["link", "Order history", false],
  ["button", "Add to cart", false],
  ["button", "Ajouter au panier", false],
  ["textbox", "Send to", false],
  ["button", "Confirm", "unknown"],
  ["button", "OK", "unknown"],
  ["button", "Valider", "unknown"],
] as const)("%s %s: irreversible is %s", (role, label, expected) => {
  expect(isIrreversible({ role, label })).toBe(expected);
});

const control = (label: string, more: Partial<FastControl> = {}): FastControl => ({
  ...{ ref: label, role: "button", label, value: "", notes: [], submits: "" },
  ...{ isNew: false, isRequired: false, isPassword: false },
  ...more,
});

/**
 * Runs a job on a sequence of views, in which each click leads to the next one. `scores` are the responses of the
 * decision model.
 */
async function runJob(
  views: readonly Partial<View>[],
  scores: Readonly<Record<string, number>>,
  job: Partial<FastJob> = {},
) {
  const steps: string[] = [];
  let place = 0;
  const surface: Surface = {
    observe: async () => ({
      place: "page",
      title: "",
      text: "",
      controls: [],
      ...views[Math.min(place, views.length - 1)],
    }),
    async perform() {
      place++;
    },
    describe: () => ({}),
  };
  const outcome = await runFastJob(
    { goal: "Do it", values: {}, maxSteps: 5, allowIrreversible: false, ...job },
    { surface, decisions: { scoreQuestions: async () => scores }, steps, signal: new AbortController().signal },
  );
  return { ...outcome, steps };
}

test.each<{
  name: string;
  views: readonly Partial<View>[];
  scores: Readonly<Record<string, number>>;
  expected: object;
}>([
  { name: "a captcha", views: [{ text: "Verify you are human" }], scores: {}, expected: { status: "blocked" } },
  {
    name: "nothing that fits",
    views: [{ controls: [control("Help")] }],
    scores: { Help: 0.1 },
    expected: { status: "unsure" },
  },
  {
    name: "two controls that look alike",
    views: [{ controls: [control("Add", { ref: "1" }), control("Add", { ref: "2" })] }],
    scores: { 1: 0.9, 2: 0.9 },
    expected: { status: "unsure", steps: [] },
  },
  {
    name: "a doubtful button that the model finds risky",
    views: [{ controls: [control("Confirm")] }],
    scores: { Confirm: 0.9, risk: 0.8 },
    expected: { status: "needs_confirmation", steps: [] },
  },
  {
    name: "clicks without an effect",
    views: [{ controls: [control("A"), control("B"), control("C")] }],
    scores: { A: 0.9, B: 0.8, C: 0.7 },
    expected: { status: "stuck", steps: ['click button "A"', 'click button "B"', 'click button "C"'] },
  },
  {
    name: "a list of files, of which each is downloaded once,",
    views: [{ controls: ["A", "B", "C", "D"].map((label) => control(label)), hasDownloaded: true }],
    scores: { A: 0.9, B: 0.8, C: 0.7, D: 0.6, reached: 0.5 },
    expected: { status: "done", steps: ["A", "B", "C", "D"].map((label) => `click button "${label}"`) },
  },
  {
    name: "a page without an end",
    views: [1, 2, 3, 4, 5, 6].map((page) => ({ text: `Page ${page}`, controls: [control("Next")] })),
    scores: { Next: 0.9 },
    expected: { status: "max_steps" },
  },
  {
    name: "an embedded page whose text changes with each click",
    views: [1, 2, 3, 4, 5, 6].map((page) => ({ embeddedText: `Step ${page}`, controls: [control("Next")] })),
    scores: { Next: 0.9 },
    expected: { status: "max_steps" },
  },
  {
    name: "a text field without a text",
    views: [{ controls: [control("Street", { role: "textbox" })] }],
    scores: { Street: 0.9 },
    expected: { status: "needs_value", fields: ["Street"] },
  },
])("$name ends a job", async ({ views, scores, expected }) => {
  expect(await runJob(views, scores)).toMatchObject(expected);
});

test("texts go to their fields, a search starts without a button, and no step holds the texts", async () => {
  const field = (label: string, value = "") => control(label, { role: "textbox", value });
  const views = [
    { controls: [field("E-mail address"), field("Search the shop")] },
    { controls: [field("E-mail address", "a@b.c"), field("Search the shop")] },
    { controls: [field("E-mail address", "a@b.c"), field("Search the shop", "mugs")] },
  ];
  const { steps } = await runJob(views, { reached: 0.9 }, { values: { email: "a@b.c", query: "mugs" } });
  expect(steps).toEqual([
    'fill textbox "E-mail address"',
    'fill textbox "Search the shop"',
    'press textbox "Search the shop"',
  ]);
});
