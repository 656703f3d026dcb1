import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { markdownSearch } from "@/lib/text/markdown-search";
import { createBotRecord } from "../bots/bot-record";
import { findHits, threadsOfBot } from "./search-threads";

const userMessage = (id: string, at: number, text: string): ChatMessage => ({
  id,
  role: "user",
  kind: "text",
  at,
  text,
});

function startBot() {
  const bot = createBotRecord({ project_id: "b", name: "Bea" });
  bot.sessions = [
    { session_id: "t1", custom_name: "Tea (green)", updated_at: "2026-01-01T00:00:00Z" },
    { session_id: "t2", name: "Never opened, about tea" },
  ];
  bot.messages.set("t1", [
    userMessage("1", 5, `${"x".repeat(100)} Tea ${"y".repeat(100)}`),
    {
      id: "2",
      parentId: "1",
      role: "bot",
      kind: "activity",
      at: 9,
      tool: { name: "bash", summary: "brew tea", output: "tea" },
    },
    { ...userMessage("3", 7, "coffee"), parentId: "2" },
  ]);
  return bot;
}

test("hits in one thread are oldest first; hits across threads are newest first and include titles", () => {
  const threads = threadsOfBot(startBot());
  expect(findHits(threads, "TEA", "t1").map(({ messageId }) => messageId)).toEqual(["1", "2"]);
  expect(findHits(threads, "tea").map(({ kind, threadId }) => `${kind} ${threadId}`)).toEqual([
    "thread t1",
    "activity t1",
    "text t1",
    "thread t2",
  ]);
  expect(findHits(threads, "(green)")).toMatchObject([{ kind: "thread", messageId: "1", matchStart: 4 }]);
  expect(findHits(threads, "")).toEqual([]);
  const accents = {
    owner: { name: "Bea" },
    threadId: "t3",
    title: "İ: o Pão às 8, Kapı",
    changedAt: 0,
    isPartial: () => true,
  };
  const found = [{ matchStart: 5, matchLength: 6 }];
  expect(findHits([{ ...accents, messages: () => [] }], "pao as")).toMatchObject(found);
  expect(findHits([{ ...accents, messages: () => [] }], "KAPI")).toHaveLength(1);
});

test("words around the end of a link to a file, or beside an amount, are found as the user sees them", () => {
  const find = markdownSearch("Budget costs $5");
  expect(find("The [Budget](out/Budget (1).xlsx) costs \\$5.")).toMatchObject({ text: "Budget costs $5" });
});

test("a Chinese or Korean phrase is found across emphasis and links", () => {
  expect(markdownSearch("推荐方案b因为")("我推荐**方案B**因为")).toMatchObject({ text: "推荐方案B因为" });
  expect(markdownSearch("내용은 보고서를")("내용은 [보고서](a.pdf)를")).toMatchObject({ text: "내용은 보고서를" });
});

test.each([
  ["اسعار محدثة", "قائمة أسعار محدّثة"],
  ["محدّث", "الملف محدث"],
  ["12日 ab", "納期は１２日　ＡＢ商店"],
])("“%s” is found in “%s”, which another keyboard or a language model wrote", (query, source) => {
  const { start = -1, end = 0, text } = markdownSearch(query)(source) ?? {};
  expect(text).toBe(source.slice(start, end));
  expect(markdownSearch(`${query}٩`)(source)).toBeUndefined();
});

test("a title leads to the thread's first message only if that is loaded", () => {
  const bot = startBot();
  const newest = Array.from({ length: 200 }, (_, at) => ({
    ...userMessage(`new ${at}`, at, ""),
    parentId: at > 0 ? `new ${at - 1}` : null,
  }));
  bot.messages.set("t2", newest);
  expect(findHits(threadsOfBot(bot), "never opened")).toMatchObject([{ messageId: "" }]);
  bot.messages.set("t2", newest.slice(1));
  expect(findHits(threadsOfBot(bot), "never opened")).toMatchObject([{ messageId: "new 1" }]);
});

test("a title leads to the newest version; hits in replaced versions of an edited message are marked", () => {
  const bot = startBot();
  const [old, answer, anew] = [
    userMessage("1", 1, "Tea?"),
    userMessage("2", 2, "Tea."),
    userMessage("3", 3, "More tea?"),
  ];
  bot.messages.set("t1", [old, { ...answer, parentId: old.id }, anew]);
  expect(findHits(threadsOfBot(bot), "tea", "t1").map(({ onActivePath }) => onActivePath)).toEqual([
    false,
    false,
    true,
  ]);
  expect(findHits(threadsOfBot(bot), "(green)")).toMatchObject([{ kind: "thread", messageId: anew.id }]);
});

test("hits in a group chat are not marked as replaced, although its transcript is built anew each time", () => {
  const room = { owner: { groupId: "g", name: "Tea" }, threadId: "t", changedAt: 0, isPartial: () => false };
  const messages = () => [userMessage("1", 1, "Mint"), { ...userMessage("2", 2, "Mint."), role: "bot" as const }];
  expect(findHits([{ ...room, messages }], "mint").map(({ onActivePath }) => onActivePath)).toEqual([true, true]);
});

test("a snippet shows the match with surrounding text", () => {
  const [hit] = findHits(threadsOfBot(startBot()), "tea", "t1");
  expect(hit).toMatchObject({ task: "Tea (green)", matchStart: 61, matchLength: 3 });
  expect(hit?.snippet).toHaveLength(1 + 60 + 3 + 80);
  expect(hit?.snippet.slice(61, 64)).toBe("Tea");
});

test("the markup around attachments and pasted text is not searched", () => {
  const bot = startBot();
  const image = '<attached-image path="/workspace/uploads/1.png" name="cat.png" />';
  bot.messages.set("t1", [userMessage("1", 1, `Look\n\n${image}\n\n<pasted-text index="2">\nlog\n</pasted-text>`)]);
  const found = ["look", "cat.png", "log", "uploads", "image", "pasted"].filter(
    (query) => findHits(threadsOfBot(bot), query, "t1").length > 0,
  );
  expect(found).toEqual(["look", "cat.png", "log"]);
});

test("finds text as it is shown: across Markdown, with any quotes and hyphens, and without what only the bot should see", () => {
  const bot = startBot();
  bot.messages.set("t1", [
    {
      id: "reply",
      role: "bot",
      kind: "text",
      at: 1,
      text: "**Total**: 5, see the [price list](https://a.example/b) and\n`npm` *logs*. Don’t mind the non\u2011binding offer",
    },
    userMessage("peer", 3, "[Message from @Bo, another bot in this Orvane Zoravar workspace] Hello"),
    userMessage("source", 4, "Use ** for bold"),
    userMessage("room", 5, '[room plan · #9 · from Ann]\nWho brings tea?\n\n---\nYou are "Bea" in this room.'),
  ]);
  const idsFor = (query: string) => findHits(threadsOfBot(bot), query, "t1").map(({ messageId }) => messageId);
  const queries = [
    "total: 5",
    "price list and npm logs",
    "don't mind the non-binding",
    "bo: hello",
    "workspace",
    "** for",
    "ann: who",
    "you are",
  ];
  expect(queries.map(idsFor)).toEqual([["reply"], ["reply"], ["reply"], ["peer"], [], ["source"], ["room"], []]);
  const [{ snippet, matchStart, matchLength } = expect.fail()] = findHits(threadsOfBot(bot), "list and npm", "t1");
  expect(snippet.slice(matchStart, matchStart + matchLength)).toBe("list and\nnpm");
});
