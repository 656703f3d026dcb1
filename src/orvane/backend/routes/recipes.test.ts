// @vitest-environment happy-dom
import type { Recipe } from "@shared/recipes/recipe";
import { RECIPE_MAX_BYTES } from "@shared/recipes/recipe-markdown";
import { beforeEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { ABOUT_YOU_DEFAULTS, withAboutYou } from "@/lib/onboarding/about-you";
import type { Bot } from "@/lib/records/bot";
import { setCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { errorResponse, jsonResponse } from "../router/responses";
import { dispatchLocalRoute, registerGet, registerPatch, registerPost } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { setBots } from "../runtime/bots/registry";
import { startFakePlatform } from "../runtime/fake-platform";
import { saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { exportTeam, exportTeamRecipe } from "../runtime/recipes/export-team";
import { fetchRecipe, normalizeRecipeUrl } from "../runtime/recipes/fetch-recipe";
import { recipeBotInstructions } from "../runtime/recipes/recipe-instructions";
import { importRecipeRooms, snapshotCloudRooms } from "../runtime/recipes/recipe-rooms";
import { recipeSchedule } from "../runtime/recipes/recipe-schedule";
import { scheduleToTrigger } from "../runtime/routines/trigger-schedule";
import { registerRecipeRoutes } from "./recipes";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => [] }));

registerRecipeRoutes();

/** The cloud rooms on the platform; undefined if it does not respond. */
let cloudRooms: readonly { readonly room_id: string }[] | undefined;
registerGet("/api/cloud-rooms", () =>
  cloudRooms ? jsonResponse({ rooms: cloudRooms }) : errorResponse("Orvane did not answer", 502),
);
registerGet("/api/cloud-rooms/:id/:room", ({ params: { room: id } }) =>
  jsonResponse({ room: cloudRooms?.find(({ room_id }) => room_id === id) ?? { room_id: id } }),
);

async function postToRoute(path: string, body: object): Promise<{ readonly error: string }> {
  const options = { method: "POST", body: JSON.stringify(body) };
  return (await dispatchLocalRoute(new Request(`http://localhost/api/${path}`, options)))?.json();
}

beforeEach(() => void vi.spyOn(console, "warn").mockReturnValue());

const SITE = "https://orvane.example";
const FILES = "https://raw.githubusercontent.com";

test.each([
  [`${SITE}/recipes/sales-team/?from=mail#top`, `${SITE}/recipes/sales-team/recipe.md`],
  [" http://localhost:3000/recipes/a/recipe.md ", "http://localhost:3000/recipes/a/recipe.md"],
  ["orvane.example/recipes/a", `${SITE}/recipes/a/recipe.md`],
  ["github.com/ann/bots/blob/main/team.md", `${FILES}/ann/bots/main/team.md`],
  ["https://github.com/ann/bots/blob/main/x/Team.MD", `${FILES}/ann/bots/main/x/Team.MD`],
  ["https://www.github.com/ann/bots/raw/main/team.json", `${FILES}/ann/bots/main/team.json`],
  [`${FILES}/ann/bots/main/team.md?token=1`, `${FILES}/ann/bots/main/team.md?token=1`],
  [`${SITE}/recipes/Sales`, null],
  ["https://ann:secret@github.com/ann/bots/blob/main/a.md", null],
  ["https://github.com/ann/bots/blob/main/a.txt", null],
  ["https://github.com:8443/ann/bots/blob/main/a.md", null],
  ["http://github.com/ann/bots/blob/main/a.md", null],
  ["https://github.com.example/ann/bots/blob/main/a.md", null],
  ["not a link", null],
])("the recipe link %s leads to %s", (link, url) => {
  expect(normalizeRecipeUrl(link, SITE)).toBe(url);
});

test("gives up an endless download at the size limit", async () => {
  let sent = 0;
  const chunk = new Uint8Array(64 * 1024).fill(65);
  const body = new ReadableStream({
    pull(controller) {
      sent += chunk.length;
      controller.enqueue(chunk);
    },
  });
  vi.stubGlobal("fetch", async () => new Response(body));
  await expect(fetchRecipe(`${SITE}/recipes/a/recipe.md`)).rejects.toMatchObject({ status: 413 });
  expect(sent).toBeLessThan(RECIPE_MAX_BYTES + 4 * chunk.length);
});

test("gives up on a server that never responds", async () => {
  vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(AbortSignal.abort());
  const respondNever = (_url: string, { signal }: RequestInit) =>
    new Promise((_resolve, reject) => signal?.aborted && reject(signal.reason));
  vi.stubGlobal("fetch", respondNever);
  await expect(fetchRecipe(`${SITE}/recipes/a/recipe.md`)).rejects.toMatchObject({ status: 502 });
});

test("refuses what it cannot import before it creates anything", async () => {
  expect((await postToRoute("teams/import?mode=replace", {})).error).toContain("alongside your existing bots");
  expect((await postToRoute("teams/import", { format: "opennibb.team" })).error).toBe("This is not a bot recipe.");
  expect((await postToRoute("team-library/github", { url: "https://example.com/a.md" })).error).toContain(
    "public GitHub",
  );
});

test.each([
  { window: ["09:00", "17:00"], cron: "*/30 9-16 * * *" },
  { window: ["09:30", "17:45"], cron: "*/30 10-16 * * *" },
  { window: ["09:15", "09:45"], cron: "15 9 * * *" }, // the window contains no whole hour
  { window: ["22:00", "00:00"], cron: "*/30 22-23 * * *" },
  { window: ["23:30", "06:00"], cron: "*/30 0-5 * * *" },
  { window: ["22:00", "02:30"], cron: "*/30 22,23,0,1 * * *" },
  { window: ["22:00", "03:00"], everyMinutes: 90, weekdays: [1, 2], cron: "0 22,0,2 * * 1,2" },
  { window: ["22:00", "06:00"], everyMinutes: 1440, cron: "0 22 * * *" },
  { window: ["08:00", "08:00"], cron: "*/30 * * * *" },
])("a routine of a recipe with the window $window runs at $cron", ({ window: [start, end], cron, ...schedule }) => {
  const window = { start: start as string, end: end as string };
  const stored = recipeSchedule({ schedule: { type: "interval", everyMinutes: 30, ...schedule, window } });
  expect(scheduleToTrigger(stored)).toMatchObject({ cron });
});

test("the ground rules and the existing instructions stay when a bot's texts are cut", () => {
  const agents = Array.from({ length: 12 }, (_, index) => ({ key: `b${index}`, name: "B", soul: "s".repeat(24_000) }));
  const recipe: Recipe = { id: "r", name: "R", agents };
  const text = recipeBotInstructions(recipe, agents[0] as Recipe["agents"][0], new Map([["b0", "B 2"]]), " Be kind. ");
  const [written = "", existing] = text.split("\n\n---\n\n");
  expect(written).toHaveLength(24_000);
  expect(written).toMatch(/^# B 2\n[\s\S]*\n\n## Ground rules\nNever send messages/);
  expect(existing).toBe("Be kind.");
});

test.each([
  { own: "Be kind.", profile: { description: "Writes." } },
  { own: "Be kind.", profile: { title: "Writer", description: "Writes." }, importedDescription: "Writer" },
  { own: "", profile: {} },
])("a bot of a team that is shared again gets only the new team's names and rules ($profile)", (example) => {
  const { own, profile, importedDescription: description } = example;
  const bo = { key: "bo", name: "Bo" };
  const instructionsOf = (soul: string, names = new Map<string, string>(), bulletin = "Answer in English.") => {
    const isImported = soul !== own;
    const ann = { key: "ann", name: "Ann", soul, ...profile, ...(isImported && description && { description }) };
    const rooms = ["News", "Desk (all)"].map((name, index) => ({ key: `${index}`, name, members: ["ann"], bulletin }));
    return recipeBotInstructions({ id: "r", name: "Desk", agents: [ann, bo], rooms }, ann, names, "Be brief.\n");
  };
  const names = new Map([
    ["ann", "Ann 2"],
    ["bo", "Bo 2"],
  ]);
  const former = instructionsOf(own, undefined, "Answer in German.\n\n## Tone\nFormal");
  expect(former).toContain("You are Ann");
  expect(instructionsOf(former, names)).toBe(instructionsOf(own, names));
});

test("a new bot that cannot join its room is reported", async () => {
  const room = { room_id: "r" };
  const seatProblems = [{ name: "Ana", error: "Her computer did not start" }];
  registerPost("/api/cloud-rooms/features", () => jsonResponse({ enabled: ["ana"] }));
  registerPost("/api/cloud-rooms/:id", () => jsonResponse({ room, seatProblems }, 201));
  registerPatch("/api/cloud-rooms/:id/:room", () => jsonResponse({ room }));
  const recipe: Recipe = {
    ...{ id: "desk", name: "Desk", agents: [{ key: "a", name: "Ana" }] },
    rooms: [{ key: "news", name: "News", members: ["a"] }],
  };
  const bots = { ids: new Map([["a", "ana"]]), names: new Map([["a", "Ana"]]) };
  expect(await importRecipeRooms(recipe, bots, [])).toEqual([]);
  expect(shownNotices.get().notices).toMatchObject([
    { title: "#news", text: "Ana could not join: Her computer did not start", isError: true },
  ]);
});

test("exports the first 12 bots with distinct keys, and the rooms that still have members, with who answers there", () => {
  const bots = Array.from({ length: 14 }, (_, index) => {
    const bot: Partial<Bot> = { id: `${index}`, name: index < 2 ? "Ana" : `Bo ${index}`, title: " ", description: "" };
    return { ...bot, color: "teal", mascotBody: "star", mascotExpression: null } as Bot;
  });
  const leadBy = (botId: string) => ({ kind: "member", botId }) as const;
  const rooms = [
    { name: "Late", memberIds: ["12", "13"], bulletin: "", defaultResponder: leadBy("12") },
    { name: "Early", memberIds: ["13", "1"], bulletin: " Be brief. ", defaultResponder: leadBy("13") },
    { name: "Led", memberIds: ["2", "3"], defaultResponder: leadBy("3") },
    { name: "Open", memberIds: ["2"], defaultResponder: { kind: "everyone" } as const },
  ];
  const { package: exported, isShortened } = exportTeamRecipe("!!!", bots, rooms, " ");
  const { agents, ...recipe } = exported;
  expect(isShortened).toBe(true);
  expect(exportTeamRecipe("!!!", bots.slice(0, 12), rooms, " ").isShortened).toBe(false);
  const [wordy] = bots.map((bot) => ({ ...bot, soul: "x".repeat(24_001) }));
  expect(wordy && exportTeamRecipe("!!!", [wordy], [], " ").isShortened).toBe(true);
  expect(recipe).toMatchObject({
    id: "bot",
    author: { name: "An Orvane user" },
    rooms: [
      {
        key: "early-1",
        members: ["ana-2"],
        bulletin: "Be brief.",
        defaultResponder: { kind: "agent", agent: "ana-2" },
      },
      { key: "led-2", defaultResponder: { kind: "agent", agent: "bo-3" } },
      { key: "open-3", defaultResponder: { kind: "everyone" } },
    ],
  });
  expect(agents.map(({ key }) => key).slice(0, 3)).toEqual(["ana", "ana-2", "bo-2"]);
  expect(agents).toHaveLength(12);
});

test("a shared team keeps who answers in its cloud rooms", async () => {
  const seatOf = (botId: string) => ({ kind: "session", session_id: `${botId}-seat`, project_id: botId });
  const members = ["ana", "bo"].map((botId) => ({ ...seatOf(botId), member_id: botId, joined_at: botId }));
  const roomWith = (fields: object, index: number) => ({
    ...{ room_id: `${index}`, project_id: "ana", name: "desk", mode: "group", members },
    ...fields,
  });
  cloudRooms = [
    {},
    { responder: { kind: "member", sessionId: "bo-seat" } },
    { responder: { kind: "everyone" } },
    { responder: { kind: "mentions" } },
    { mode: "room" },
  ].map(roomWith);
  const rooms = await snapshotCloudRooms(["ana", "bo"]);
  cloudRooms = undefined;
  expect(rooms.map(({ defaultResponder }) => defaultResponder)).toEqual([
    { kind: "member", botId: "ana" },
    { kind: "member", botId: "bo" },
    { kind: "everyone" },
    { kind: "mentions" },
    { kind: "mentions" },
  ]);
});

test("a team is not shared without its rooms if they cannot be loaded", async () => {
  setBots([]);
  setCloudRoomsEnabled(true);
  await expect(exportTeam("Desk", "")).rejects.toThrow("Orvane did not answer");
  setCloudRoomsEnabled(false);
});

test("exports the instructions as saved in another window, without what they say about the user, and no default description", async () => {
  const prompt = withAboutYou("Be brief.", { ...ABOUT_YOU_DEFAULTS, name: "Cleo" });
  const agent = { name: "general", description: "", prompt: "Be kind.", model: null };
  setBots([{ ...createBotRecord({ project_id: "b", name: "Ann" }), agent }]);
  saveBotPrefs("b", { section: "Desk" });
  startFakePlatform({
    "GET /projects/b/detail": { config: { agents: [{ name: "general" }] } },
    "GET /projects/b/agents/general/config": {
      block: { opencode: { prompt, description: "Generic Orvane general knowledge worker." } },
    },
  });
  expect((await exportTeam("Desk", "")).package.agents).toMatchObject([
    { name: "Ann", soul: "Be brief.", title: undefined, description: undefined },
  ]);
});
