import { effectiveResponder, type RoomResponder } from "@shared/rooms/responders";
import { expect, test } from "vitest";
import { groupLeadName } from "./responder";

const ann = { id: "a", name: "Ann" };
const bo = { id: "b", name: "Bo" };
const archived = { id: "c", name: "Cy", hidden: true };

test.each<{ chosen: RoomResponder; members: (typeof ann)[]; responder: RoomResponder; lead?: string }>([
  { chosen: { kind: "everyone" }, members: [], responder: { kind: "everyone" } },
  { chosen: { kind: "mentions" }, members: [ann], responder: { kind: "mentions" } },
  { chosen: { kind: "member", botId: "b" }, members: [ann, bo], responder: { kind: "member", botId: "b" }, lead: "Bo" },
  {
    chosen: { kind: "member", botId: "x" },
    members: [ann, bo],
    responder: { kind: "member", botId: "a" },
    lead: "Ann",
  },
  {
    chosen: { kind: "member", botId: "c" },
    members: [archived, bo],
    responder: { kind: "member", botId: "b" },
    lead: "Bo",
  },
  { chosen: { kind: "member", botId: "x" }, members: [], responder: { kind: "mentions" } },
])("$chosen among $members.length members", ({ chosen, members, responder, lead }) => {
  const group = { defaultResponder: chosen };
  expect(effectiveResponder(group, members)).toEqual(responder);
  expect(groupLeadName(group, members)).toBe(lead);
});
