import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { defaultMascotProp } from "./accessories";
import { botActivity } from "./bot-activity";
import { botExpression, type ExpressiveBot } from "./bot-expression";

const row = { id: "1", role: "bot", at: 1 } as const;
const call = (name: string, rest: Partial<ToolCall> = {}): ChatMessage => ({
  ...row,
  kind: "activity",
  tool: { name, ...rest },
});
const digest: ChatMessage = { ...row, kind: "digest", digest: {} };
const choice: ChatMessage = { ...row, kind: "options", card: { title: "Tea?", subtitle: "", options: [] } };

test.each<[Partial<ExpressiveBot>, string]>([
  [{ mascotExpression: "sleepy", busy: true }, "drowsy"],
  [{ mascotExpression: "talking", busy: true }, "working"],
  [{ busy: true, messages: [call("bash", { ok: false }), digest] }, "alerting"],
  [{ busy: true, unread: true }, "working"],
  [{ activity: "waiting-on-you", unread: true }, "listening"],
  [{ unread: true, messages: [choice] }, "notifying"],
  [{ messages: [choice] }, "curious"],
  [{ name: "Night Owl" }, "drowsy"],
  [{ name: "Code Reviewer" }, "working"],
  [{ name: "Designs Lab" }, "idle"],
  [{ title: "Batch", description: "A long-running job" }, "drowsy"],
])("%j has the expression %s", (bot, state) => {
  expect(botExpression({ name: "Milo", ...bot })).toBe(state);
});

test.each<[ChatMessage | undefined, string]>([
  [undefined, "thinking"],
  [{ ...row, kind: "text", text: "Hi" }, "replying"],
  [{ ...row, role: "user", kind: "text", text: "Hi" }, "thinking"],
  [call("bash", { ok: false }), "recovering"],
  [call("Bash", { input: "npm run test -- --watch" }), "testing"],
  [call("bash", { summary: "sleep 30" }), "waiting"],
  [call("bash", { input: "", summary: "sleep 30" }), "running"],
  [call("bash", { input: "cd site && vercel --prod" }), "deploying"],
  [call("oc-edit"), "writing"],
  [call("my_web_search"), "browsing"],
  [call("mcp__fs__read_file"), "working"],
  [call("mcp__pw__browser_navigate"), "driving"],
  [call("browser-click"), "working"],
  [call("zendrel_connectors_call", { spoken: "Sent a message in Slack" }), "driving"],
  [call("zendrel_connectors_call", { spoken: "Used a connector", summary: "Reading your Gmail inbox" }), "emailing"],
])("the last message %j gives the activity %s", (message, activity) => {
  expect(botActivity({ name: "Milo", busy: true, messages: message && [message] })).toBe(activity);
});

test("only a busy or waiting bot has an activity", () => {
  expect(botActivity({ name: "Milo", messages: [call("bash")] })).toBe(null);
  expect(botActivity({ name: "Milo", busy: true, activity: "waiting-on-you", messages: [call("bash")] })).toBe(
    "asking",
  );
});

test.each([
  ["abc", "sprout"],
  ["", "scarf"],
])("a bot with the id %j wears a %s", (seed, prop) => {
  expect(defaultMascotProp(seed)).toBe(prop);
});
