// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { subscribeToFrames } from "../events/page-events";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { listBots, setBots } from "../runtime/bots/registry";
import { saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { followTeams } from "../runtime/teams/teams";
import { registerSidebarSectionRoutes } from "./sidebar-sections";

const { user } = vi.hoisted(() => ({ user: { userId: "ann" } }));
vi.mock("@/lib/session/identity", () => ({ currentIdentity: () => user, onIdentityChange: () => () => {} }));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => [] }));

registerSidebarSectionRoutes();

beforeEach(() => {
  vi.spyOn(console, "warn").mockReturnValue();
  localStorage.clear();
  window.dispatchEvent(new StorageEvent("storage", { key: null }));
  user.userId = "ann";
  setBots(["a", "b", "c"].map((id) => createBotRecord({ project_id: id, name: id })));
  saveBotPrefs("a", { section: " Home " });
  saveBotPrefs("b", { section: "Work" });
});

async function callRoute(method: string, section?: string, body?: object) {
  const query = section === undefined ? "" : `?${new URLSearchParams({ section })}`;
  const request = new Request(`http://localhost/api/sidebar-sections${query}`, {
    method,
    ...(body && { body: JSON.stringify(body) }),
  });
  const answer: { sections?: string[]; bots?: Bot[]; error?: string } = await (
    await dispatchLocalRoute(request)
  )?.json();
  return { ...answer, teams: answer.bots?.map((bot) => bot.section) };
}

test("an empty team persists, but only for the user who created it", async () => {
  expect((await callRoute("POST", undefined, { name: " New ", botIds: [] })).sections).toEqual(["Home", "Work", "New"]);
  const moved = await callRoute("POST", undefined, { name: "New", botIds: ["b", "gone", 7] });
  expect(moved).toMatchObject({ sections: ["Home", "Work", "New"], teams: [" Home ", "New", undefined] });
  user.userId = "ben";
  expect((await callRoute("PUT")).sections).toEqual(["Home", "New"]);
});

test("team order is stable when bots are reordered or a team is renamed", async () => {
  for (const team of ["Home", "Work"]) await callRoute("DELETE", team);
  await callRoute("POST", undefined, { name: "Empty", botIds: [] });
  await callRoute("POST", undefined, { name: "Shop", botIds: ["a"] });
  await callRoute("POST", undefined, { name: "Garden", botIds: ["c"] });
  setBots(listBots().toReversed());
  expect((await callRoute("PUT")).sections).toEqual(["Empty", "Shop", "Garden"]);
  expect((await callRoute("PATCH", "Shop", { name: "Desk" })).sections).toEqual(["Empty", "Desk", "Garden"]);
});

test("renaming a team to an existing name merges the two; renaming to its own name does nothing", async () => {
  await callRoute("POST", undefined, { name: "Empty", botIds: [] });
  expect((await callRoute("PATCH", "Empty", { name: "Empty" })).sections).toEqual(["Home", "Work", "Empty"]);
  expect(await callRoute("PATCH", "Home", { name: "Work" })).toMatchObject({
    sections: ["Work", "Empty"],
    teams: ["Work", "Work", undefined],
  });
  expect((await callRoute("PATCH", "Empty", { name: "Nobody" })).sections).toEqual(["Work", "Nobody"]);
});

test("deleting a team keeps its bots, and a blank team name is rejected", async () => {
  expect(await callRoute("DELETE", "Home")).toMatchObject({
    sections: ["Work"],
    teams: [undefined, "Work", undefined],
  });
  expect(await callRoute("POST", undefined, { name: " ", botIds: ["a"] })).toEqual({ error: "Name the team first" });
  expect(await callRoute("PATCH", "Work", {})).toEqual({ error: "Name the team first" });
});

test("teams that another window renames, deletes or creates change here too", () => {
  const frames: StreamFrame[] = [];
  onTestFinished(followTeams());
  onTestFinished(subscribeToFrames(({ frame }) => void frames.push(frame)));
  function storeElsewhere(key: string, value: object) {
    localStorage.setItem(key, JSON.stringify(value));
    window.dispatchEvent(new StorageEvent("storage", { key }));
    return frames.at(-1);
  }
  const preferences = { a: {}, b: { section: "Office" } };
  expect(storeElsewhere("orvanebot.bots.v1", preferences)).toEqual({ kind: "sections", sections: ["Office"] });
  const created = { kind: "sections", sections: ["Office", "New"] };
  expect(storeElsewhere("orvanebot.teams.v1", { ann: ["New"] })).toEqual(created);
});
