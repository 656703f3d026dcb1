import { expect, test } from "vitest";
import { fakeBot, fakeGroup, fakeTask } from "@/store/fake-records";
import { homeContents } from "./home-contents";

const NOW = new Date(2026, 4, 13, 12).getTime();
const DAY = 86_400_000;

const bot = (id: string, daysAgo: number, fields = {}) =>
  fakeBot(id, { name: id, tasks: [fakeTask(`${id}-t`, { updatedAt: NOW - daysAgo * DAY })], ...fields });

test("without teams, bots are listed by their last activity, busy ones first", () => {
  const bots = [
    bot("old", 30),
    bot("new", 0.1),
    bot("busy", 40, { busy: true }),
    bot("hidden", 0, { hidden: true }),
    fakeBot("just made", { tasks: [], createdAt: NOW - 1000 }),
  ];
  const { bands, teams, botCount } = homeContents({ bots, groups: [], sections: [] }, "", NOW);
  expect({ bands, teams, botCount }).toEqual({
    bands: [
      { band: "today", bots: ["busy", "just made", "new"] },
      { band: "earlier", bots: ["old"] },
    ],
    teams: undefined,
    botCount: 4,
  });
});

test("a pinned bot is only among the pinned ones, and a search hides empty teams but not the layout", () => {
  const records = {
    bots: [bot("Ada", 0, { section: "Sales ", pinned: true }), bot("Bo", 0, { section: "Sales" }), bot("Cy", 0)],
    groups: [fakeGroup("Launch", { section: "Shop" }), fakeGroup("Direct", { dm: true }), fakeGroup("Loose")],
    sections: ["Empty"],
  };
  expect(homeContents(records, "", NOW)).toMatchObject({
    pinned: ["Ada"],
    rooms: ["Loose"],
    teams: [
      { name: "Empty", bots: [], rooms: [] },
      { name: "Sales", bots: ["Bo"], rooms: [] },
      { name: "Shop", bots: [], rooms: ["Launch"] },
    ],
    otherBots: ["Cy"],
  });
  expect(homeContents(records, " LAU", NOW)).toMatchObject({
    pinned: [],
    rooms: [],
    teams: [{ name: "Shop", rooms: ["Launch"] }],
    otherBots: [],
  });
  expect(homeContents(records, "x", NOW).teams).toEqual([]);
});
