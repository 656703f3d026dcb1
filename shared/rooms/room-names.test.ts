import { expect, test } from "vitest";
import { findMentionTarget, findRoomTokens, mentionFullNames } from "./mention-tokens";
import { isValidRoomSlug, toRoomSlug } from "./room-slug";
import { sessionDisplayName } from "./session-label";

test.each([
  ["My Team Room!", "my-team-room"],
  ["  Team  ", "team-"],
  ["__x", "x"],
  ["!!!", ""],
  ["Équipe Büro", "equipe-buro"],
  ["я".repeat(3) + "a".repeat(80), "a".repeat(64)],
])("the slug of %s is %s", (typed, slug) => {
  expect(toRoomSlug(typed)).toBe(slug);
  expect(isValidRoomSlug(slug)).toBe(slug !== "");
});

test.each(["", ".a", "-a", "Team", "a".repeat(65)])("%s is not a valid slug", (text) => {
  expect(isValidRoomSlug(text)).toBe(false);
});

test.each([
  { label: 'ab12 (zendrel) "Weekly report"', name: "Weekly report", detail: "Orvane" },
  { label: "ab12 (default)", name: "ab12", detail: undefined },
  { label: "ab12 (scout)", name: "scout", detail: undefined },
  { label: 'ab12 "Say "hi""', name: 'Say "hi"', detail: undefined },
  { label: "two words", name: "two words", detail: undefined },
  { label: "", name: "", detail: undefined },
])("a session labelled $label is shown as $name", ({ label, name, detail }) => {
  expect(sessionDisplayName(label)).toEqual({ name, detail });
});

test.each([
  { text: "@Release Manager, @release-manager and @milo", mentioned: ["Release Manager", "Release Manager", "Milo"] },
  { text: "Hi @Élodie and @Мило!", mentioned: ["Élodie", "Мило"] },
  { text: "`@Élodie` @Мил @milo@x.org", mentioned: [] },
])("mentions in “$text” reach $mentioned", ({ text, mentioned }) => {
  const peers = ["Release Manager", "Élodie", "Мило", "Milo"].map((name, index) => ({ name, id: `${index}2345678-9` }));
  const targets = peers.map(({ name, id }) => ({ names: [name], ids: [id] }));
  const tokens = findRoomTokens(mentionFullNames(text, peers));
  expect(tokens.flatMap((token) => findMentionTarget(token.text, targets)?.names ?? [])).toEqual(mentioned);
});
