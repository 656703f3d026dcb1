import { githubHtml } from "@shared/markdown/github-html";
import { buildRoomDigest, buildRoomMessage } from "@shared/rooms/cloud-room-prompt";
import { composeWebhookPrompt } from "@shared/triggers/webhook-prompt";
import type { Nodes } from "mdast";
import { fromMarkdown } from "mdast-util-from-markdown";
import { micromark } from "micromark";
import { expect, test } from "vitest";
import { noteAttachment } from "@/lib/attachments/note";
import { pasteBlock } from "@/lib/attachments/paste";
import { composeRequestText } from "@/lib/attachments/request-text";
import type { ChatMessage } from "@/lib/records/message";
import { fakeText } from "@/store/fake-records";
import { collectRunReplay } from "../replay/run-replay";
import { buildThreadMarkdown, transcriptFileName } from "./thread-markdown";

const date = new Date(2026, 0, 5, 15, 4);
const row = { role: "bot", at: date.getTime() } as const;

function plainText(node: Nodes): string {
  if ("children" in node) return node.children.map(plainText).join("");
  return "value" in node ? node.value : "";
}

test("writes texts, quotes, attachments, cards and tools, and leaves out empty messages and thoughts", () => {
  const messages: ChatMessage[] = [
    fakeText("1", {
      ...row,
      role: "user",
      text: `${pasteBlock("# log\n```", 2)}\n\n<attached-file path="/a" name="a.txt" />`,
    }),
    fakeText("2", { ...row, text: " " }),
    { ...row, id: "5", kind: "activity", tool: { name: "reasoning", spoken: "Thought" } },
    { ...row, id: "3", kind: "activity", tool: { name: "`ls", ok: false } },
    { ...row, id: "4", kind: "options", card: { title: "Tea?", subtitle: "", options: ["a", "b"], answered: "*a" } },
    fakeText("6", { ...row, role: "user", text: "Yes", replyToId: "1" }),
    fakeText("7", { ...row, role: "user", text: "Hi", peerAsk: { botId: "b", name: "Bo" } }),
  ];
  const markdown = buildThreadMarkdown({ title: "Team", isGroup: true, botName: "a_b", messages, exportedAt: date });
  expect(markdown.replaceAll("\u202f", " ").split("\n\n---")).toEqual([
    "# Group: Team\n_Exported on January 5, 2026 at 3:04 PM_",
    "\n\n### **User** _(3:04 PM)_\n\n````\n# log\n```\n````\n\n\n📎 _Attachment:_ `a.txt`",
    "\n\n### **a\\_b** _(3:04 PM)_\n\n> ❌ _Used tool:_ `` `ls ``",
    "\n\n### **a\\_b** _(3:04 PM)_\n\n> 📋 **Tea?**\n> Options: `a`, `b`\n> Selected: **\\*a**",
    "\n\n### **User** _(3:04 PM)_\n\n> _In reply to User:_ log\n\nYes",
    "\n\n### **Bo** _(3:04 PM)_\n\nHi",
    "",
  ]);
});

test("leaves out what only the bot should see: a webhook's data, a room's instructions and secrets in commands", () => {
  const event = { task: "Sort it", type: "order", payload: "ada@example.com" };
  const room = { room: "tea", seq: 2, sender: { kind: "member", name: "Ada" }, replyTo: null, text: "Hello" } as const;
  const missed = { seq: 1, sender: room.sender, text: "Anyone?" };
  const prompts = [
    composeWebhookPrompt("", event),
    buildRoomDigest("tea", [missed]),
    buildRoomMessage(room, { myName: "Bo", others: [], instructions: "Be brief" }),
  ];
  const messages: ChatMessage[] = prompts.map((text, index) => fakeText(`${index}`, { ...row, role: "user", text }));
  const card = { title: "Run?", subtitle: "login --password hunter2", options: [], requestId: "r", tool: "bash" };
  messages.push({ ...row, id: "card", kind: "options", card });
  const blocks = buildThreadMarkdown({ title: "Tea", messages }).split("\n\n---").slice(1, -1);
  expect(blocks.map((block) => block.replace(/ _\(.*\)_/, "").trim())).toEqual([
    "### **Webhook**\n\nSort it",
    "### **#tea**\n\n> Ada: Anyone?",
    "### **Ada**\n\nHello",
    "### **Assistant**\n\n> 📋 **Run?**\n> login --password «redacted 7 chars»",
  ]);
  const run = [...messages.slice(0, 1), fakeText("reply", row)];
  expect(collectRunReplay("Bo", run, "reply")?.ask).toBe("Sort it");
});

test("footnotes and links with the same label keep the meaning that they have in their message", () => {
  const reply = (name: string) =>
    `A claim.[^1] See [${name}][1][1], ![Site][] and \`x[1]\`.\n\n> [^1]: Note of ${name}\n\n[1]: https://${name}.com\n[site]: https://${name}.org`;
  const messages = ["a", "b", "c"].map((name) => fakeText(name, { ...row, text: reply(name) }));
  const html = micromark(buildThreadMarkdown({ title: "Tea", messages }), githubHtml);
  for (const name of ["a", "b", "c"]) {
    expect(html).toContain(
      `See <a href="https://${name}.com">${name}</a><a href="https://${name}.com">1</a>, <img src="https://${name}.org" alt="Site" /> and <code>x[1]</code>.`,
    );
    expect(html).toContain(`Note of ${name} <a href`);
  }
});

test("the user's comment on a passage is not part of the quoted passage", () => {
  const comments = ["Why?", "Be brief"].map((comment) =>
    noteAttachment({ source: "the reply", quote: "a\nb", comment }),
  );
  const messages = [fakeText("1", { ...row, role: "user", text: composeRequestText("", comments) })];
  const { children } = fromMarkdown(buildThreadMarkdown({ title: "Tea", messages }));
  const texts = children.filter(({ type }) => type === "paragraph" || type === "blockquote").map(plainText);
  expect(texts.slice(1)).toEqual(["💬 On the reply:", "a\nb", "Why?", "💬 On the reply:", "a\nb", "Be brief"]);
});

test("an export of only the newest messages says so", () => {
  const exportOf = (partialThreadId?: string) => buildThreadMarkdown({ title: "Tea", messages: [], partialThreadId });
  expect(exportOf("t")).toContain("Earlier messages are not included");
  expect(exportOf()).not.toContain("Earlier messages");
});

test.each(["plain *text*", "```js on one line```", "```js\nstopped mid-block", "<script>\nnever closed"])(
  "every speaker parses back after a reply of %j",
  (text) => {
    const botName = "<img onerror=x> *_[x]";
    const messages = [fakeText("1", { ...row, text }), fakeText("2", { ...row, role: "user", text: "Next" })];
    const { children } = fromMarkdown(buildThreadMarkdown({ title: botName, botName, messages }));
    const speakers = children.flatMap(
      (node) => (node.type === "heading" && node.depth === 3 && node.children[0]) || [],
    );
    expect(speakers.map(plainText)).toEqual([botName, "User"]);
  },
);

test.each([
  ["Q3 — Plan / Review!", "q3-plan-review-transcript-2026-01-05.md"],
  ["?!", "conversation-transcript-2026-01-05.md"],
])("%s is saved as %s", (title, name) => {
  expect(transcriptFileName(title, date)).toBe(name);
});
