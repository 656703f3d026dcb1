import { cloudRoomMemberSchema } from "@shared/rooms/cloud-rooms";
import { expect, test } from "vitest";
import { buildMentionSuggestions, insertMention, roomMentionQueryAt } from "./mention-suggestions";

const member = (fields: object) => cloudRoomMemberSchema.parse(fields);

const room = {
  userId: "me-user-id",
  roomName: "dev",
  projectId: "juno",
  botName: "Juno",
  members: [
    member({ kind: "person", user_id: "me-user-id", label: "Me" }),
    member({ kind: "person", user_id: "ana-user-id", label: "Ana" }),
    member({ kind: "session", session_id: "milo-session", project_id: "milo", label: 'x "Room #dev"', name: "Milo" }),
    member({ kind: "session", session_id: "deleted-session", project_id: "juno", name: "Juno", deleted: true }),
  ],
  threads: [
    { id: "milo-session", title: "Room #dev" },
    { id: "other-session", title: "Release notes" },
  ],
  people: [
    { user_id: "ana-user-id", email: "ana@x.org" },
    { user_id: "ben-user-id", email: "ben@x.org", name: "Ben" },
  ],
};

test.each([
  ["", { members: ["@ana@x.org", "@milo-ses", "@here", "@everyone"], agents: ["@other-se"], people: ["@ben@x.org"] }],
  ["E", { members: ["@milo-ses", "@everyone"], agents: ["@other-se"], people: ["@ben@x.org"] }],
  ["ben@", { people: ["@ben@x.org"] }],
  ["me-user", {}],
])("@%s offers everybody else who matches once", (query, expected) => {
  const groups = buildMentionSuggestions(query, room);
  const inserted = groups.map(({ key, items }) => [key, items.map(({ insert }) => insert)]);
  expect(Object.fromEntries(inserted)).toEqual(expected);
});

test("a mention is completed where it is typed, and an address is none", () => {
  const text = "Ask @mil about it";
  const typed = roomMentionQueryAt(text, 7);
  expect(typed).toEqual({ query: "mi", start: 4 });
  expect(insertMention(text, 7, 4, "@milo-ses")).toEqual(["Ask @milo-ses about it", 14]);
  expect(roomMentionQueryAt("@Él", 3)).toEqual({ query: "Él", start: 0 });
  expect(roomMentionQueryAt("＠mi", 3)).toEqual({ query: "mi", start: 0 });
  for (const other of ["mail@mi", "@@mi", "@mi "]) expect(roomMentionQueryAt(other, other.length)).toBeUndefined();
});
