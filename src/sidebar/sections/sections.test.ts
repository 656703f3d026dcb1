// @vitest-environment happy-dom
import { expect, test } from "vitest";
import {
  COLLAPSED_SECTIONS,
  collapsedPhoneTeams,
  copySectionStateToNewName,
  readSectionKeys,
  SECTION_ORDER,
  saveSectionKeys,
} from "@/lib/bots/section-keys";
import type { Group } from "@/lib/records/group";
import { fakeBot, fakeTask } from "@/store/fake-backend";
import { moveBeside, moveInList } from "./list-order";
import { attentionSummary, sectionAttention } from "./section-attention";
import { groupSidebarBots } from "./sidebar-contents";
import { applyStoredOrder, mergeIntoStoredOrder } from "./stored-order";

const keys = (text: string) => text.split(" ").filter(Boolean);

test.each([
  { name: "the default order if none is stored", current: "bots a b", stored: "", shown: "bots a b" },
  { name: "the neighbour before it", current: "bots a b", stored: "bots b", shown: "bots a b" },
  {
    name: "the neighbour after it, where the two have changed places",
    current: "bots a b",
    stored: "b bots",
    shown: "a b bots",
  },
  { name: "the neighbour before it at the end", current: "a b n", stored: "b a", shown: "b n a" },
  { name: "the neighbour after it at the start", current: "n a", stored: "a", shown: "n a" },
  { name: "the stored order, ignoring missing sections", current: "a b", stored: "b gone a", shown: "b a" },
])("a new section follows $name", ({ current, stored, shown }) => {
  expect(applyStoredOrder(keys(current), keys(stored))).toEqual(keys(shown));
});

test.each([
  { stored: "x a b", visible: "b a", kept: "b x a" },
  { stored: "a b x", visible: "b a", kept: "b x a" },
  { stored: "x", visible: "a b", kept: "a b x" },
])("an absent section keeps its position: $visible merged into $stored", ({ stored, visible, kept }) => {
  expect(mergeIntoStoredOrder(keys(stored), keys(visible))).toEqual(keys(kept));
});

test("moves keys within the list and ignores impossible moves", () => {
  const list = keys("a b c");
  expect([
    moveInList(list, "a", 1),
    moveInList(list, "a", -1),
    moveInList(list, "c", 1),
    moveInList(list, "x", 1),
  ]).toEqual(["b a c", "a b c", "a b c", "a b c"].map(keys));
  expect([moveBeside(list, "a", "c", "after"), moveBeside(list, "c", "a", "before")]).toEqual(
    ["b c a", "c a b"].map(keys),
  );
  expect([moveBeside(list, "a", "a", "after"), moveBeside(list, "a", "x", "after")]).toEqual([list, list]);
});

test("limits the stored keys, and discards a stored list that has an invalid key", () => {
  saveSectionKeys(COLLAPSED_SECTIONS, [
    "a",
    "a",
    "",
    "x".repeat(241),
    ...Array.from({ length: 120 }, (_, index) => `${index}`),
  ]);
  expect(readSectionKeys(COLLAPSED_SECTIONS)).toHaveLength(100);
  localStorage.setItem(COLLAPSED_SECTIONS, '["a", ""]');
  expect(readSectionKeys(COLLAPSED_SECTIONS)).toEqual([]);
});

const group = (id: string, fields: Partial<Group>) =>
  ({ id, memberIds: [], tasks: [], unread: false, busyBotId: null, ...fields }) as unknown as Group;

test("each bot and group chat appears exactly once", () => {
  const bots = [
    fakeBot("chief", { chiefOfStaff: true, pinned: true }),
    fakeBot("lead", { chiefOfStaff: true, section: "Work" }),
    fakeBot("pinned", { pinned: true, section: "Work" }),
    fakeBot("member", { section: "Work" }),
    fakeBot("free"),
    fakeBot("archived", { hidden: true, section: "Gone" }),
  ];
  const groups = [group("room", {}), group("team room", { section: "Rooms" })];
  const { chiefId, sections } = groupSidebarBots({ bots, groups, teams: ["Empty", "Work"] });
  expect(chiefId).toBe("chief");
  expect(
    sections.map(({ key, chiefIds, groupIds, botIds }) => [key, ...chiefIds, ...groupIds, ...botIds].join()),
  ).toEqual([
    "builtin:pinned,pinned",
    "builtin:channels,room",
    "builtin:bots,free",
    "section:Empty",
    "section:Work,lead,member",
    "section:Rooms,team room",
  ]);
});

test("a collapsed section counts the status of all threads, not only the current ones", () => {
  const waiting = fakeTask("t2", { activity: "waiting-on-you" });
  const bots = [
    fakeBot("a", { tasks: [fakeTask("a-t1"), waiting] }),
    fakeBot("b", { tasks: [fakeTask("q", { title: "Hinges" }), fakeTask("w", { busy: true })], unread: true }),
    fakeBot("c", {
      messages: [{ id: "m", role: "bot", kind: "text", text: "⚠ Out of tea", at: 1 }],
      activeLeafId: "m",
    }),
    fakeBot("elsewhere", { unread: true }),
  ];
  const section = { key: "builtin:bots", chiefIds: [], groupIds: ["room"], botIds: ["a", "b", "c"] } as const;
  const pendingQueued = { q: [{ queueId: "1", text: "later" }] };
  const attention = sectionAttention({ bots, groups: [group("room", { busyBotId: "a" })], pendingQueued }, section);
  expect(attention).toEqual({ waiting: 1, unread: 1, working: 2, failed: 1, queued: ["b: Hinges"] });
  expect(attentionSummary(attention)).toBe("1 waiting for you, 1 unread, 2 working, 1 failed");
});

test("a renamed team keeps its place and stays collapsed", () => {
  saveSectionKeys(SECTION_ORDER, ["section:Garden", "builtin:bots", "section:Yard"]);
  saveSectionKeys(COLLAPSED_SECTIONS, ["section:Garden"]);
  collapsedPhoneTeams.set(["Garden"]);
  copySectionStateToNewName("Garden", "Yard");
  expect(readSectionKeys(SECTION_ORDER)).toEqual(["section:Garden", "section:Yard", "builtin:bots"]);
  expect(readSectionKeys(COLLAPSED_SECTIONS)).toContain("section:Yard");
  expect(collapsedPhoneTeams.read()).toContain("Yard");
});
