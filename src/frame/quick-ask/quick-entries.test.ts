import { expect, test } from "vitest";
import { fakeBot, fakeSteps, fakeTask, fakeText } from "@/store/fake-records";
import { entryForKey, findMention, quickEntries } from "./quick-entries";

const PEER_HEADER = "[Message from @Scout, another bot in this Orvane Zoravar workspace]";

const BOTS = [
  fakeBot("hidden", { name: "Mara Old", hidden: true }),
  fakeBot("mara", { name: "Mara Lind", messages: [fakeText("m", { role: "user", text: "**Tea**\n at four" })] }),
  fakeBot("omar", { name: "Omar", messages: [fakeText("o", { role: "user", text: `${PEER_HEADER}\n\nIs it wet?` })] }),
];

test.each([
  ["@ma  what is up? ", "mara", "what is up?"],
  ["@maralind hi", "mara", "hi"],
  ["@mara", undefined, undefined],
  ["@bo hi", undefined, undefined],
  ["mail me@mara hi", undefined, undefined],
])("%j is addressed to %s", (typed, id, question) => {
  const mention = findMention(BOTS, typed);
  expect([mention?.bot.id, mention?.question]).toEqual([id, question]);
});

test("a question for Max does not reach Maxine", () => {
  const bots = ["Maxine", "Max"].map((name) => fakeBot(name, { name }));
  expect(["@max hi", "@ma hi"].map((typed) => findMention(bots, typed)?.bot.id)).toEqual(["Max", "Maxine"]);
});

test.each([
  ["", ["mara", "omar"]],
  ["AR", ["mara", "omar"]],
  ["@om", ["omar"]],
  ["you: tea at", ["mara"]],
  ["scout: is it", ["omar"]],
  ["@om hi", ["omar"]],
  ["zebra", []],
  ["what about zebras", ["mara", "omar"]], // no match, but it could be a question for any bot
])("%j lists %j", (typed, ids) => {
  expect(quickEntries(BOTS, [], typed).map(({ id }) => id)).toEqual(ids);
});

test("a write that has not been allowed yet is shown neither as done nor as running", () => {
  const messages = fakeSteps([{ name: "write", spoken: "Wrote" }]);
  const previewOf = (activity: "working" | "waiting-on-you") =>
    quickEntries([fakeBot("ada", { messages, busy: true, tasks: [fakeTask("t", { activity })] })], [], "")[0]?.preview;
  expect(previewOf("waiting-on-you")).toBe("Waiting for you…");
  expect(previewOf("working")).toBe("Writing a file");
});

test("a bot that waits for the user in another thread than the current one is shown as waiting", () => {
  const bot = fakeBot("ada", { busy: true, tasks: [fakeTask("t", { activity: "waiting-on-you" })] });
  expect(quickEntries([bot], [], "")[0]?.presence).toBe("waiting");
});

test.each([
  ["ArrowDown", 1, 3],
  ["ArrowDown", 2, 3],
  ["ArrowUp", 2, 0],
  ["ArrowRight", 3, 3],
  ["Home", 1, undefined],
])("in a grid of four entries, %s moves from %i to %s", (key, current, next) => {
  expect(entryForKey(key, current, 4)).toBe(next);
});
