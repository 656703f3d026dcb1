import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { currentStep, latestTurnReply } from "./turn-reply";

const row = { id: "", at: 1 };
const you: ChatMessage = { ...row, role: "user", kind: "text", text: "Tea?" };
const steer: ChatMessage = { ...you, steered: true };
const reply: ChatMessage = { ...row, role: "bot", kind: "text", text: "Yes" };
const picture: ChatMessage = { ...reply, text: "" };
const stepNamed = (name: string): ChatMessage => ({
  ...row,
  role: "bot",
  kind: "activity",
  tool: { name, spoken: "" },
});

test.each([
  { when: "it is followed by a step", messages: [you, reply, stepNamed("bash")], expected: reply },
  { when: "it was steered meanwhile", messages: [you, reply, steer], expected: reply },
  { when: "it has only a picture", messages: [you, reply, you, picture], expected: undefined },
  { when: "it has only steps", messages: [you, reply, you, stepNamed("bash")], expected: undefined },
  { when: "it has compacted the thread", messages: [you, reply, stepNamed("compaction")], expected: undefined },
])("finds the reply of the latest turn only, when $when", ({ messages, expected }) => {
  expect(latestTurnReply(messages)).toBe(expected);
});

test("the current step is the command that the user has allowed, not the request or a later message", () => {
  const command = stepNamed("bash");
  const card = { title: "", subtitle: "npm test", options: [], requestId: "p", tool: "bash", answered: "Allow" };
  const request: ChatMessage = { ...row, role: "bot", kind: "options", card };
  expect(currentStep([you, command, request, steer])).toBe(command);
});
