import { groupResponders, type RoomResponder } from "@shared/rooms/responders";
import { expect, test } from "vitest";
import { goalResponder, type RoomMember } from "./group-responders";

const member = (name: string, more: Partial<RoomMember> = {}): RoomMember => ({ id: name, name, color: "", ...more });
const MEMBERS = [
  member("Ghost", { hidden: true }),
  member("Ann"),
  member("Anna", { chiefOfStaff: true }),
  member("Bo"),
];

const everyone: RoomResponder = { kind: "everyone" };
const mentions: RoomResponder = { kind: "mentions" };
const memberResponder = (botId: string): RoomResponder => ({ kind: "member", botId });

test.each([
  ["hello", everyone, ["Ann", "Anna", "Bo"], "Anna"],
  ["hello", mentions, [], "Anna"],
  ["hello", memberResponder("Bo"), ["Bo"], "Bo"],
  ["hello", memberResponder("gone"), ["Ann"], "Anna"],
  ["@bo, and @ANNA! @Ghost", memberResponder("Ann"), ["Bo", "Anna"], "Bo"],
  ["so @Everyone?", mentions, ["Ann", "Anna", "Bo"], "Ann"],
  ["mail a@everyone or (@Bo)", mentions, [], "Anna"],
])("%s is answered under %o by %o, and taken as a goal by %s", (text, defaultResponder, responders, goalTaker) => {
  expect(groupResponders(text, MEMBERS, { defaultResponder }).map(({ name }) => name)).toEqual(responders);
  expect(goalResponder(text, MEMBERS, { defaultResponder })?.name).toBe(goalTaker);
});

test("a mention reaches each member of that name", () => {
  const namesake = { ...member("Bo"), id: "copy" };
  const responders = groupResponders("@Bo", [...MEMBERS, namesake], { defaultResponder: mentions });
  expect(responders.map(({ id }) => id)).toEqual(["Bo", "copy"]);
});
