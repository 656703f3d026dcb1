import { expect, test } from "vitest";
import type { Group } from "@/lib/records/group";
import { fakeBot } from "@/store/fake-records";
import { arrangedIds, lanesOf, parseBotOrder, parseTilePositions } from "./arrangement";
import { teamMapEdges } from "./bot-edges";
import { fitViewToTiles, zoomViewAt } from "./canvas-view";
import { teamSections } from "./team-section";
import { layoutTeamTiles, placeInLane, teamTileSize } from "./tiles";

const idsOf = (items: readonly { readonly id: string }[]) => items.map(({ id }) => id);
const botLanes = (...ids: readonly string[][]) => ids.map((lane) => lane.map((id) => fakeBot(id)));

function sectionsOf(
  bots: Parameters<typeof fakeBot>[],
  sections: readonly string[] = [],
  groupSections: string[] = [],
) {
  const groups = groupSections.map((section) => ({ section }) as Group);
  return teamSections({ bots: bots.map((fields) => fakeBot(...fields)), groups, sections });
}

test("bots are grouped into teams, in the order of the sidebar", () => {
  const map = sectionsOf(
    [
      ["writer", { section: " Ops " }],
      ["lead", { section: "Ops", chiefOfStaff: true }],
      ["gone", { section: "Secret", hidden: true }],
      ["odd", { section: "__proto__" }],
      ["loose", { section: "  " }],
    ],
    ["Empty", " Ops", "Ops"],
    ["Rooms"],
  );
  expect(map.map(({ key, name, chiefs, members }) => [key, name, idsOf(chiefs), idsOf(members)])).toEqual([
    ["", "General", [], ["loose"]],
    ["Empty", "Empty", [], []],
    ["Ops", "Ops", ["lead"], ["writer"]],
    ["Rooms", "Rooms", [], []],
    ["__proto__", "__proto__", [], ["odd"]],
  ]);
  expect(sectionsOf([["a", { hidden: true }]])).toEqual([]);
});

test("each pair of visible bots has one edge, whose strongest state counts", () => {
  const bots = ["a", "b", "c", "d"].map((id) => fakeBot(id));
  const edges = teamMapEdges(bots, {
    collaborations: [
      { botIds: ["a", "b"], groupId: "room", lastAt: 9 },
      { botIds: ["a", "c"], groupId: "older", lastAt: 4 },
      { botIds: ["a", "d"], groupId: "newer", lastAt: 5 },
      { botIds: ["a", "hidden"], groupId: "room", lastAt: 9 },
    ],
    queued: [
      { sourceBotId: "b", targetBotId: "a", reason: "Check the draft" },
      { sourceBotId: "c", targetBotId: "d", reason: "Print it" },
    ],
    running: [{ sourceBotId: "b", targetBotId: "a", groupId: "now" }],
  });
  expect(edges).toEqual([
    { sourceBotId: "b", targetBotId: "a", state: "running", groupId: "now" },
    { sourceBotId: "c", targetBotId: "d", state: "queued", reason: "Print it" },
    { sourceBotId: "a", targetBotId: "d", state: "connected", groupId: "newer", lastAt: 5 },
    { sourceBotId: "a", targetBotId: "c", state: "connected", groupId: "older", lastAt: 4 },
  ]);
});

test("tiles fill two columns, and a moved tile keeps its place and moves no other", () => {
  const chief = { section: "B", chiefOfStaff: true };
  const map = sectionsOf(
    [["a"], ["b1", chief], ["b2", chief], ["b3", chief], ["b4", { section: "B" }]],
    ["B", "C", "D"],
  );
  expect(map.map(teamTileSize).slice(0, 2)).toEqual([
    { width: 276, height: 210 },
    { width: 552, height: 494 },
  ]);
  const tilePositions = (positions: Parameters<typeof layoutTeamTiles>[1]) =>
    layoutTeamTiles(map, positions).map(({ x, y }) => [x, y]);
  const [first, second, third, fourth] = tilePositions(new Map());
  expect([first, second, third, fourth]).toEqual([
    [40, 40],
    [372, 40],
    [40, 590],
    [372, 590],
  ]);
  expect(tilePositions(new Map([["C", { x: -7, y: 3 }]]))).toEqual([first, second, [-7, 3], fourth]);
});

test("the view fits all tiles, and zooms about a point within its limits", () => {
  const tile = { key: "", x: 40, y: 40, width: 276, height: 210 };
  const canvas = { width: 800, height: 600 };
  expect(fitViewToTiles([tile], canvas)).toEqual({ x: 222, y: 155, scale: 1 });
  expect(fitViewToTiles([{ ...tile, width: 1440 }], canvas).scale).toBe(0.5);
  expect(fitViewToTiles([{ ...tile, width: 99_999 }], canvas).scale).toBe(0.3);
  expect(fitViewToTiles([], canvas)).toEqual({ x: 0, y: 0, scale: 1 });
  expect(zoomViewAt({ x: 40, y: 0, scale: 1 }, 9, { x: 100, y: 50 })).toEqual({ x: 10, y: -25, scale: 1.5 });
});

test("damaged entries of a stored arrangement are dropped", () => {
  const positions =
    '{"a":{"x":-99999.5,"y":0},"b":{"x":100000,"y":0},"c":{"x":"3","y":0},"d":4,"__proto__":{"x":1,"y":2}}';
  expect([...parseTilePositions(JSON.parse(positions))]).toEqual([
    ["a", { x: -99_999.5, y: 0 }],
    ["__proto__", { x: 1, y: 2 }],
  ]);
  expect([...parseBotOrder({ a: ["b", "a", "b", "", 7], b: "a" })]).toEqual([["a", ["b", "a"]]]);
  for (const damaged of [null, 5, "x", [{ x: 1, y: 1 }]]) expect(parseTilePositions(damaged).size).toBe(0);
});

test("a bot is arranged within its lane", () => {
  const team = botLanes(["lead"], ["a", "b", "c"]);
  expect(arrangedIds(team, "a", 1)).toEqual(["lead", "b", "a", "c"]);
  expect(arrangedIds(team, "a", -1)).toEqual(["lead", "a", "b", "c"]);
  expect(arrangedIds(team, "a", 9)).toEqual(["lead", "b", "c", "a"]);
  const [section] = sectionsOf([["new"], ["a"], ["b"], ["lead", { chiefOfStaff: true }]]);
  const ordered = section && lanesOf(section, new Map([["", ["b", "lead", "a"]]]));
  expect(ordered?.map(idsOf)).toEqual([["lead"], ["b", "a", "new"]]);
});

test.each([
  ["a", 0, 0],
  ["a", 300, 1], // below the middle of b
  ["a", 9999, 2],
  ["c", 100, 0],
  ["c", 200, 1],
])("bot %s that is dropped at the height %i takes place %i", (id, height, place) => {
  expect(placeInLane(["a", "b", "c"], id, height)).toBe(place);
});
