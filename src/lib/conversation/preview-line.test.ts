import { VOICE_MESSAGE_NOTE } from "@shared/voice/voice-message-note";
import { expect, onTestFinished, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import { botPreviewLine, groupPreviewLine } from "./preview-line";

const row = (fields: object) => ({ id: crypto.randomUUID(), role: "bot", at: 1, ...fields }) as ChatMessage;
const textRow = (text: string, fields: object = {}) => row({ kind: "text", text, ...fields });
const thread = { threadId: "t", title: "Tea", createdAt: 1 };
const digest = row({ kind: "digest", digest: {} });

test.each<[string, readonly ChatMessage[], Partial<Bot>]>([
  ["Waiting for you…", [textRow("Hello")], { activity: "waiting-on-you", busy: true }],
  ["Working…", [textRow("Hello")], { busy: true }],
  ["Done", [textRow("Done [[confetti]]"), digest], {}],
  ["Backup of my_file_a, see notes", [textRow("## **Backup** of `my_file_a`, see [notes](https://x.y/z)")], {}],
  ["See Budget (1).xlsx, A", [textRow("See [Budget (1).xlsx](in/Budget%20(1).xlsx), [A](<A b.pdf>)")], {}],
  ["Which one?", [row({ kind: "options", card: { title: "Which one?" } })], {}],
  ["Ran command", [row({ kind: "activity", tool: { name: "bash", spoken: "Ran command" } })], {}],
  ["Bea: Tea?", [textRow("**Tea?**", { role: "user", peerAsk: { botId: "b", name: "Bea" } })], {}],
  ["", [digest], {}],
])("a bot's preview line is %o", (line, messages, fields) => {
  expect(botPreviewLine({ messages, activity: "idle", ...fields } as Bot)).toBe(line);
});

test("the preview of a stopped turn is in the user's language", async () => {
  onTestFinished(() => setLanguage("en"));
  await setLanguage("de");
  const messages = [textRow("Stopped", { id: "m1:error" })];
  expect(botPreviewLine({ messages, activity: "idle" } as unknown as Bot)).toBe("Gestoppt");
});

test.each<[string, readonly ChatMessage[], Partial<Group>]>([
  ["Waiting for you…", [], { busyBotId: "b", working: true, tasks: [{ ...thread, waitingBotId: "b" }] }],
  ["Bea is working…", [], { busyBotId: "b", working: true }],
  ["A bot is working…", [], { busyBotId: "gone" }],
  ["The team is working…", [], { working: true }],
  ["No messages yet", [digest], {}],
  ["You: Tea? [file]", [textRow('Tea? <attached-file path="/tea.pdf" />', { role: "user" })], {}],
  ["You: 🎤 Tea?", [textRow(`🎤 Tea?\n\n${VOICE_MESSAGE_NOTE}`, { role: "user" })], {}],
  ["Bea: Yes", [textRow("Yes", { from: { name: "Bea" } })], {}],
  ["Blocked: No tea", [row({ kind: "goal.run", goalRun: { status: "blocked", detail: " ", goal: "No\n tea" } })], {}],
])("a group chat's preview line is %o", (line, messages, fields) => {
  const bots = [{ id: "b", name: "Bea" }] as Bot[];
  expect(groupPreviewLine({ messages, busyBotId: null, tasks: [thread], ...fields } as Group, bots)).toBe(line);
});
