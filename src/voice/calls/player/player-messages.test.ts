import { expect, test } from "vitest";
import { INITIAL_CALL_STATE, type LiveCallState } from "../call-engine";
import { applyPlayerToolEvent, applyPlayerTranscript, playerMessage, toolDisplayName } from "./player-messages";

function applyMessage(state: LiveCallState, data: object): LiveCallState {
  const message = playerMessage.parse(data);
  if (message.type === "sonvik:transcript") return applyPlayerTranscript(state, message.turns);
  if (message.type === "sonvik:tool") return applyPlayerToolEvent(state, message);
  return state;
}

const toolMessage = (fields: object) => ({ type: "sonvik:tool", id: "one", name: "search_google_serp", ...fields });

test("each transcript replaces what was said and keeps the tools in their place", () => {
  const turns = [
    { role: "system", text: "skipped" },
    { role: "user", text: " hello ", final: false },
    { id: "a", role: "assistant", text: " hi ", final: false },
    "damaged",
  ];
  const said = applyMessage(INITIAL_CALL_STATE, { type: "sonvik:transcript", turns });
  expect(said.speaking).toBe("hi");
  expect(said.turns).toEqual([
    { id: "t1", role: "user", text: "hello", sequence: 1, final: false },
    { id: "a", role: "assistant", text: "hi", sequence: 2 },
  ]);
  const searched = applyMessage(said, toolMessage({ status: "called", arguments: { query: "tea" } }));
  expect(searched.turns.at(-1)).toMatchObject({ id: "tool:one", text: "Working on: tea", sequence: 2.5 });
  const cleared = applyMessage(searched, { type: "sonvik:transcript", turns: "none" });
  expect(cleared.turns.map(({ id }) => id)).toEqual(["tool:one"]);
});

test("a tool's turn follows it to its result, which a late report does not undo", () => {
  const images = Array.from({ length: 20 }, (_, index) => ({ url: `https://pictures.example/${index}` }));
  const called = applyMessage(INITIAL_CALL_STATE, toolMessage({ status: "called" }));
  const done = applyMessage(
    called,
    toolMessage({ status: "done", result: { answer: " Found. " }, images: ["ftp://no", ...images] }),
  );
  const [turn] = done.turns;
  expect(turn).toMatchObject({
    text: "Found.",
    tool: { name: "Web search", status: "done" },
  });
  expect(turn?.tool?.images).toHaveLength(12);
  expect(applyMessage(done, toolMessage({ status: "info", text: "still looking" }))).toBe(done);
  expect(applyMessage(done, { type: "sonvik:tool", status: "info" })).toBe(done);
});

test.each([
  [{ status: "error", error: { message: "No network" } }, "Failed: No network"],
  [{ status: "error" }, "Failed."],
  [{ status: "called" }, "Working…"],
  [{ status: "info", arguments: { topic: "tea" } }, "tea"],
  [{ result: { kind: "generated_image", prompt: "hills" } }, "Made an image: hills"],
  [{ result: "plain" }, "plain"],
  [{ result: { count: 2 } }, '{"count":2}'],
  [{ text: " said " }, "said"],
])("describes %o", (fields, text) => {
  expect(applyMessage(INITIAL_CALL_STATE, toolMessage(fields)).turns[0]?.text).toBe(text);
});

test("names a tool that it does not know after its key", () => {
  expect(["find_my-keys", "", "live_research"].map(toolDisplayName)).toEqual([
    "Find my keys",
    "Sonvik tool",
    "Research",
  ]);
});
