import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { defaultMascotProp } from "./accessories";
import { botActivity } from "./bot-activity";
import { botExpression, type ExpressiveBot } from "./bot-expression";

const row = { id: "1", role: "bot", at: 1 } as const;
const toolMessage = (name: string, rest: Partial<ToolCall> = {}): ChatMessage => ({
  ...row,
  kind: "activity",
  tool: { name, ...rest },
});
const digest: ChatMessage = { ...row, kind: "digest", digest: {} };
const choice: ChatMessage = { ...row, kind: "options", card: { title: "Tea?", subtitle: "", options: [] } };

test.each<[Partial<ExpressiveBot>, string]>([
  [{ mascotExpression: "sleepy", busy: true }, "drowsy"],
  [{ mascotExpression: "talking", busy: true }, "working"],
  [{ busy: true, messages: [toolMessage("bash", { ok: false }), digest] }, "alerting"],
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
  [toolMessage("bash", { ok: false }), "recovering"],
  [toolMessage("Bash", { input: "npm run test -- --watch" }), "testing"],
  [toolMessage("bash", { summary: "sleep 30" }), "waiting"],
  [toolMessage("bash", { input: "", summary: "sleep 30" }), "running"],
  [toolMessage("bash", { input: "cd site && vercel --prod" }), "deploying"],
  [toolMessage("oc-edit"), "writing"],
  [toolMessage("my_web_search"), "browsing"],
  [toolMessage("mcp__fs__read_file"), "working"],
  [toolMessage("mcp__pw__browser_navigate"), "driving"],
  [toolMessage("browser-click"), "working"],
  [toolMessage("zendrel_connectors_call", { spoken: "Sent a message in Slack" }), "driving"],
  [
    toolMessage("zendrel_connectors_call", { spoken: "Used a connector", summary: "Reading your Gmail inbox" }),
    "emailing",
  ],
])("the last message %j gives the activity %s", (message, activity) => {
  expect(botActivity({ name: "Milo", busy: true, messages: message && [message] })).toBe(activity);
});

test("only a busy or waiting bot has an activity", () => {
  expect(botActivity({ name: "Milo", messages: [toolMessage("bash")] })).toBe(null);
  expect(botActivity({ name: "Milo", busy: true, activity: "waiting-on-you", messages: [toolMessage("bash")] })).toBe(
    "asking",
  );
});

test.each([
  ["abc", "sprout"],
  ["", "scarf"],
])("a bot with the id %j wears a %s", (seed, prop) => {
  expect(defaultMascotProp(seed)).toBe(prop);
});
