// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { listBots, setBots } from "../runtime/bots/registry";
import { saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { registerSidebarSectionRoutes } from "./sidebar-sections";

const { person } = vi.hoisted(() => ({ person: { userId: "ann" } }));
vi.mock("@/lib/session/identity", () => ({ currentIdentity: () => person, onIdentityChange: () => () => {} }));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => [] }));

registerSidebarSectionRoutes();

beforeEach(() => {
  vi.spyOn(console, "warn").mockReturnValue();
  localStorage.clear();
  window.dispatchEvent(new StorageEvent("storage", { key: null }));
  person.userId = "ann";
  setBots(["a", "b", "c"].map((id) => createBotRecord({ project_id: id, name: id })));
  saveBotPrefs("a", { section: " Home " });
  saveBotPrefs("b", { section: "Work" });
});

async function ask(method: string, section?: string, body?: object) {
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

test("a team lives on while nobody is in it, for the person who made it", async () => {
  expect((await ask("POST", undefined, { name: " New ", botIds: [] })).sections).toEqual(["Home", "Work", "New"]);
  const moved = await ask("POST", undefined, { name: "New", botIds: ["b", "gone", 7] });
  expect(moved).toMatchObject({ sections: ["Home", "Work", "New"], teams: [" Home ", "New", undefined] });
  person.userId = "ben";
  expect((await ask("PUT")).sections).toEqual(["Home", "New"]);
});

test("teams keep their order when that of the bots changes, and when one is named anew", async () => {
  for (const team of ["Home", "Work"]) await ask("DELETE", team);
  await ask("POST", undefined, { name: "Empty", botIds: [] });
  await ask("POST", undefined, { name: "Shop", botIds: ["a"] });
  await ask("POST", undefined, { name: "Garden", botIds: ["c"] });
  setBots(listBots().toReversed());
  expect((await ask("PUT")).sections).toEqual(["Empty", "Shop", "Garden"]);
  expect((await ask("PATCH", "Shop", { name: "Desk" })).sections).toEqual(["Empty", "Desk", "Garden"]);
});

test("a team that gets another's name becomes one with it; the same name changes nothing", async () => {
  await ask("POST", undefined, { name: "Empty", botIds: [] });
  expect((await ask("PATCH", "Empty", { name: "Empty" })).sections).toEqual(["Home", "Work", "Empty"]);
  expect(await ask("PATCH", "Home", { name: "Work" })).toMatchObject({
    sections: ["Work", "Empty"],
    teams: ["Work", "Work", undefined],
  });
  expect((await ask("PATCH", "Empty", { name: "Nobody" })).sections).toEqual(["Work", "Nobody"]);
});

test("a deleted team leaves its bots, and an unnamed one is refused", async () => {
  expect(await ask("DELETE", "Home")).toMatchObject({ sections: ["Work"], teams: [undefined, "Work", undefined] });
  expect(await ask("POST", undefined, { name: " ", botIds: ["a"] })).toEqual({ error: "Name the team first" });
  expect(await ask("PATCH", "Work", {})).toEqual({ error: "Name the team first" });
});
