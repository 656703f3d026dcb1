import { findMentions } from "@shared/rooms/mentions";
import { describe, expect, test } from "vitest";
import { filterMentionCandidates } from "./mentions";
import { parseThreadLink, threadLinkUrl } from "./thread-links";
import { linkThreadRefs, splitThreadRefs, threadRefToken, tokenSpacing } from "./thread-references";
import { findThreadReferences, resolveThreadRef, type ThreadTitleEntry } from "./thread-titles";

const UUID = "0b5ff7a4-3c7d-4f2a-9a65-6c1f7f9f3b11";

function titleEntry(title: string, more: Partial<ThreadTitleEntry> = {}): ThreadTitleEntry {
  return { botId: "b1", botName: "Scout", threadId: title, title, ...more };
}

const THREADS = [
  titleEntry("Plan"),
  titleEntry("Plan B"),
  titleEntry(" Fix [a] "),
  titleEntry("2024"),
  titleEntry("#tag"),
  titleEntry("Plan"),
];

describe("references by title", () => {
  test.each([
    ["see #Plan B now", ["#Plan B"]],
    ["#plan, #PLAN B.", ["#plan", "#PLAN B"]],
    ["x#Plan &#Plan ##Plan #Planning #2024", []],
    ["計画は#Plan", []],
    ["(#Plan)", ["#Plan"]],
  ])("%s", (text, found) => {
    const pieces = findThreadReferences(text, THREADS);
    expect(pieces.filter(({ ref }) => ref).map((piece) => piece.text)).toEqual(found);
    expect(pieces.map((piece) => piece.text).join("")).toBe(text);
  });

  test.each([
    ["the current owner's", [{ botId: "b2" }, { botId: "b1" }], "b1", "b1", false],
    [
      "the one that was active last",
      [
        { botId: "b2", activeAt: 1 },
        { botId: "b3", activeAt: 2 },
      ],
      "b1",
      "b3",
      false,
    ],
    [
      "the first, as a guess, of two equally active ones",
      [
        { botId: "b2", activeAt: 1 },
        { botId: "b3", activeAt: 1 },
      ],
      "b1",
      "b2",
      true,
    ],
    [
      "the first, as a guess, when a time is not known",
      [{ botId: "b2" }, { botId: "b3", activeAt: 1 }],
      "b1",
      "b2",
      true,
    ],
  ])("among threads with the same title, picks %s", (_, threads, currentOwnerId, botId, ambiguous) => {
    const entries = threads.map((thread, index) => titleEntry("Notes", { threadId: String(index), ...thread }));
    expect(findThreadReferences("#Notes", entries, currentOwnerId)[0]?.ref).toMatchObject({ botId, ambiguous });
  });
});

test.each(["`", "[", "[a]("])("a hostile text of many %j cannot freeze the app", (text) => {
  const before = process.cpuUsage();
  splitThreadRefs(`${text.repeat(100_000 / text.length)}](`, THREADS);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

describe("thread links", () => {
  test.each([
    ["orvanebot://thread/t%2F1?bot=b%201", null], // an id never contains a slash
    ["  ORVANEBOT://thread/t%201?bot=b%201 ", { threadId: "t 1", botId: "b 1" }],
    ["orvanebot://thread/t1", { threadId: "t1" }],
    ["orvanebot://thread/", null],
    ["orvanebot://thread/a/b", null],
    ["orvanebot://thread/a#b", null],
    ["orvanebot://thread:80/a", null],
    ["orvanebot://me@thread/a", null],
    ["orvanebot://thread/a?bot=", null],
    ["orvanebot://thread/a?bot=b&bot=c", null],
    ["orvanebot://thread/a?bot=b&x=y", null],
    ["orvanebot://thread/%7e", null],
    ["orvanebot://thread/%00", null],
    ["orvanebot://thread/%zz", null],
    [`orvanebot://thread/${"a".repeat(257)}`, null],
    ["https://thread/a", null],
  ])("%s", (link, address) => expect(parseThreadLink(link)).toEqual(address));

  test("a generated link parses back to the same ids", () => {
    const address = { threadId: "tür (1)'~", botId: "ü&b=c" };
    expect(parseThreadLink(threadLinkUrl(address))).toEqual(address);
  });

  test("a link with the wrong owner does not resolve", () => {
    expect(resolveThreadRef(THREADS, { threadId: "Plan", botId: "b9" })).toBeNull();
    expect(resolveThreadRef(THREADS, { threadId: "Plan" })).toMatchObject({ title: "Plan" });
  });
});

describe("an outgoing message", () => {
  test.each([
    ["see #plan", "see [Plan](orvanebot://thread/Plan?bot=b1)"],
    ["#Fix [a]", "[Fix \\[a\\]](orvanebot://thread/%20Fix%20%5Ba%5D%20?bot=b1)"],
    ["`#Plan` and [#Plan](x) and ```\n#Plan", "`#Plan` and [#Plan](x) and ```\n#Plan"],
    ["`open #Plan", "`open #Plan"],
  ])("%s", (text, sent) => expect(linkThreadRefs(text, THREADS)).toBe(sent));

  test("a sent link is displayed as the thread's title", () => {
    const shown = splitThreadRefs(linkThreadRefs("a #Fix [a] b `#Plan`", THREADS), THREADS);
    expect(shown.map(({ text, ref }) => [text, ref?.title])).toEqual([
      ["a ", undefined],
      ["Fix [a]", "Fix [a]"],
      [" b ", undefined],
      ["`#Plan`", undefined],
    ]);
  });
});

describe("a pasted thread", () => {
  const threads = [titleEntry("Trip", { threadId: UUID }), ...THREADS];
  test.each([
    [` ${UUID} `, "#Trip"],
    ["[x](orvanebot://thread/Plan)", "#Plan"],
    ["orvanebot://thread/2024?bot=b1", "[2024](orvanebot://thread/2024?bot=b1)"],
    ["orvanebot://thread/%23tag", "[#tag](orvanebot://thread/%23tag?bot=b1)"],
    ["0b5ff7a4-3c7d-4f2a-9a65-000000000000", undefined],
    ["Plan", undefined],
    ["", undefined],
  ])("%s", (text, token) => expect(threadRefToken(text, threads)?.token).toBe(token));

  test("stays the same thread when the message is sent, although a newer one has its title", () => {
    const runs = [1, 2].map((day) => titleEntry("Daily briefing", { threadId: `run${day}`, activeAt: day }));
    const token = threadRefToken("orvanebot://thread/run1?bot=b1", runs, "b1")?.token ?? "";
    expect(linkThreadRefs(token, runs, "b1")).toBe("[Daily briefing](orvanebot://thread/run1?bot=b1)");
  });

  test("gets spaces that separate it from adjacent words", () => {
    expect(tokenSpacing("ab", 1, 1)).toEqual({ lead: " ", trail: " " });
    expect(tokenSpacing("a  b", 2, 2)).toEqual({ lead: "", trail: "" });
  });
});

describe("mentions", () => {
  const peers = [
    { name: "Ann", color: "red" },
    { name: "Anna", color: "blue" },
    { name: "Ghost", color: "red", hidden: true },
    { name: " ", color: "red" },
    { name: "Joao", color: "green" },
    { name: "João", color: "white" },
    { name: "Zoë Ülker", color: "black" },
  ];
  test.each([
    ["@Anna, @ann.", false, ["@Anna blue", "@ann red"]],
    ["@Annabel @Anné x@Ann @Ghost @everyone", false, []],
    ["@Annさん @Annaに @Ann님", false, ["@Ann red", "@Anna blue", "@Ann red"]],
    ["了解。@Ann お願い@Anna メンバー@Ann", false, ["@Ann red", "@Anna blue", "@Ann red"]],
    ["＠Ann、お願い＠Anna", false, ["＠Ann red", "＠Anna blue"]],
    ["@Everyone @everyones", true, ["@Everyone undefined"]],
    ["@joao @joão @zoe ulker @zoea", false, ["@joao green", "@joão white", "@zoe ulker black"]],
  ])("%s", (text, allowsEveryone, found) => {
    const ranges = findMentions(text, peers, allowsEveryone);
    expect(ranges.map(({ start, end, peer }) => `${text.slice(start, end)} ${peer?.color}`)).toEqual(found);
  });

  test("suggestions end when the name is complete", () => {
    const names = [{ name: "Ann" }, { name: "Joanna" }];
    expect(filterMentionCandidates(names, "an")).toEqual(names);
    expect(filterMentionCandidates(names, "ann ")).toEqual([]);
  });
});
