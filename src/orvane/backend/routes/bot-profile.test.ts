import { afterEach, expect, test, vi } from "vitest";
import { SdkApiError } from "@/orvane/sdk/errors";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { startFakePlatform } from "../runtime/fake-platform";
import { saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { registerBotProfileRoutes } from "./bot-profile";
import { registerFeatureRoutes } from "./features";
import { registerSkillLibraryRoutes } from "./skill-library";

const bot = { ...createBotRecord({ project_id: "b", name: "Bo" }), activeThreadId: "t" };
const memory = [{ name: "MEMORY.md" }, { name: "a.md" }];
const readOld = async () => ({ type: "text", content: "old" });
const change = async () => {};
const files = {
  list: vi.fn(async () => memory),
  read: vi.fn(readOld),
  write: vi.fn(),
  remove: vi.fn(change),
  mkdir: change,
};
/** The ids of the threads whose computers received a request, in order. */
const askedThreads: string[] = [];

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann", accounts: [{ account_id: "team" }] }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));
vi.mock("../runtime/bots/load-bots", () => ({ loadBot: async () => bot }));
vi.mock("../runtime/turns/computer/request-computer", async (original) => ({
  ...(await original()),
  requestComputer: (_bot: unknown, threadId: string, request: (handle: object) => unknown) => {
    askedThreads.push(threadId);
    return request({ filesWithoutWaking: files });
  },
}));

registerBotProfileRoutes();
registerFeatureRoutes();
registerSkillLibraryRoutes();
afterEach(() => vi.unstubAllGlobals());

const CONFIG = "/projects/b/agents/general/config";

async function callRoute(method: string, path: string, body?: object) {
  const request = new Request(`http://localhost/api/bots/b/${path}`, { method, body: JSON.stringify(body) });
  const response = await dispatchLocalRoute(request);
  return { status: response?.status, ...(await response?.json()) };
}

function startSkillPlatform() {
  const state = { grant: "all" as unknown, catalog: ["zendrel-a", "zendrel-b", "zendrel-c"] };
  const platform = startFakePlatform({
    "GET /projects/b/detail": { metadata: { default_agent: "general" } },
    "GET /skills": () => ({ skills: state.catalog.map((name) => ({ name })) }),
    [`GET ${CONFIG}`]: () => ({ block: { opencode: {}, skills: state.grant } }),
    [`PUT ${CONFIG}`]: ({ skills }: { skills: unknown }) => Object.assign(state, { grant: skills }),
  });
  return { state, platform };
}

test("the overview of a new bot shows its own blurb, not the template's", async () => {
  const description = "Generic Orvane general knowledge worker.";
  startFakePlatform({
    "GET /projects/b/detail": { metadata: { default_agent: "general" } },
    [`GET ${CONFIG}`]: { block: { opencode: { description } } },
  });
  saveBotPrefs("b", { description: "Keeps the books." });
  expect((await callRoute("GET", "overview")).who).toMatchObject({ name: "Bo", blurb: "Keeps the books." });
});

test("of two experimental features that are switched on at once, the last response shows both", async () => {
  const features = ["one", "two"].map((key) => ({ key, enabled: false, available: true }));
  startFakePlatform({
    "PATCH /projects/b/features": async ({ feature, enabled }: { feature: string; enabled: boolean }) => {
      for (const known of features) if (known.key === feature) known.enabled = enabled;
      const response = structuredClone({ experimental_features: features });
      if (feature === "one") await new Promise((resolve) => setTimeout(resolve, 50));
      return response;
    },
  });
  const responses: object[] = [];
  const turnOn = async (key: string) => responses.push(await callRoute("PATCH", `features/${key}`, { enabled: true }));
  await Promise.all([turnOn("one"), turnOn("two")]);
  expect(responses.at(-1)).toMatchObject({ features: [{ enabled: true }, { enabled: true }] });
});

test("skills that are switched off at once both stay off, and a new skill of the catalogue is granted", async () => {
  const { state } = startSkillPlatform();
  await Promise.all([
    callRoute("DELETE", "skills/orvane-a"),
    callRoute("PATCH", "skills/orvane-b", { enabled: false }),
  ]);
  expect(state.grant).toEqual(["zendrel-c"]);

  state.catalog.push("zendrel-d");
  expect((await callRoute("GET", "skills")).skills).toMatchObject([
    { name: "orvane-a", enabled: false },
    { enabled: false },
    { enabled: true },
    { name: "orvane-d", enabled: true },
  ]);
  expect(state.grant).toEqual(["zendrel-c", "zendrel-d"]);

  await Promise.all([callRoute("POST", "skills/orvane-a"), callRoute("POST", "skills/orvane-b")]);
  expect(state.grant).toBe("all");
});

test.each([`GET ${CONFIG}`, "GET /skills"])("a failure of %s is reported, and nothing is written", async (endpoint) => {
  const { state, platform } = startSkillPlatform();
  platform.responses[endpoint] = 500;
  expect((await callRoute("GET", "skills")).status).toBe(500);
  expect((await callRoute("DELETE", "skills/orvane-a")).status).toBe(500);
  expect(state.grant).toBe("all");
});

test("a memory file that can't be read is neither overwritten nor reported as deleted", async () => {
  const failure = new SdkApiError("Disk error", { status: 500 });
  files.read.mockRejectedValueOnce(failure).mockRejectedValueOnce(failure);
  expect((await callRoute("PUT", "memory/file", { text: "new", expectedHash: "old" })).error).toBe("Disk error");
  expect((await callRoute("DELETE", "memory/file?path=a.md")).error).toBe("Disk error");
  expect(files.write).not.toHaveBeenCalled();
  expect(files.remove).not.toHaveBeenCalled();
});

test("a memory file that is not text can be deleted, but does not look empty and is not overwritten", async () => {
  files.read.mockResolvedValue({ type: "binary", content: "/w==" });
  const refusal = { status: 415, error: "MEMORY.md is not a text file" };
  expect(await callRoute("GET", "memory/file")).toEqual(refusal);
  expect(await callRoute("PUT", "memory/file", { text: "new" })).toEqual(refusal);
  expect(files.write).not.toHaveBeenCalled();
  expect((await callRoute("DELETE", "memory/file?path=MEMORY.md")).status).toBe(200);
  files.read.mockImplementation(readOld);
});

test("a memory file is saved where it was read, even if the user opens another thread meanwhile", async () => {
  askedThreads.length = 0;
  files.read.mockImplementationOnce(async () => {
    bot.activeThreadId = "other";
    return readOld();
  });
  expect((await callRoute("PUT", "memory/file", { text: "new" })).text).toBe("new");
  bot.activeThreadId = "t";
  expect(askedThreads.slice(0, 2)).toEqual(["t", "t"]);
});

test("saving a memory file again after a lost response reports no conflict with the user's own text", async () => {
  files.write.mockImplementationOnce(async () => {
    files.read.mockImplementation(async () => ({ type: "text", content: "new" }));
    throw new SdkApiError("Connection lost", {});
  });
  const { hash: expectedHash } = await callRoute("GET", "memory/file");
  expect((await callRoute("PUT", "memory/file", { text: "new", expectedHash })).error).toBe("Connection lost");
  expect(await callRoute("PUT", "memory/file", { text: "new", expectedHash })).toMatchObject({ status: 200 });
  expect(await callRoute("PUT", "memory/file", { text: "newer", expectedHash })).toMatchObject({ current: "new" });
  files.read.mockImplementation(readOld);
});

test.each([
  { installed: "Version 1\n", earlier: [], kept: undefined },
  { installed: "Edited", earlier: [], kept: "SKILL.previous.md" },
  { installed: "Edited again", earlier: [{ name: "SKILL.previous.md" }], kept: "SKILL.previous-2.md" },
])("installing a library skill keeps the bot's copy only if it was edited: $installed", async (example) => {
  const { installed, earlier, kept } = example;
  startFakePlatform({
    "GET /me/skill-library/tea": { body: "Version 2", version: 2 },
    "GET /me/skill-library/tea?version=1": { body: "Version 1", version: 1 },
  });
  files.list.mockResolvedValueOnce([{ name: "SKILL.md" }, { name: ".library.json" }, ...earlier]);
  files.read.mockResolvedValueOnce({ type: "text", content: installed });
  files.read.mockResolvedValueOnce({ type: "text", content: '{ "version": 1 }' });
  files.write.mockClear();
  const { version, keptPrevious } = await callRoute("POST", "skill-library/tea/install", {});
  expect([version, keptPrevious]).toEqual([2, kept]);
  const written = files.write.mock.calls.map(([path]) => String(path).split("/").at(-1));
  expect(written).toEqual([...(kept ? [kept] : []), "SKILL.md", ".library.json"]);
});

const failedCall = { event_id: "e", action: "tool.call", outcome: "failed", error_message: "No", duration_ms: 1250 };

test.each([
  { audit: 403, costs: 404, summaries: ["Your account role cannot read this project's audit trail."] },
  { audit: { events: [] }, costs: { total_cost: 0 }, summaries: ["Nothing recorded for this thread yet."] },
  { audit: { events: [] }, costs: 503, summaries: ["This thread's cost could not be loaded: Refused: 503"] },
  { audit: 503, costs: 404, summaries: ["This thread's history could not be loaded: Refused: 503"] },
  {
    audit: { events: [failedCall] },
    costs: { total_cost: 0.5, llm_cost: 0.5, request_count: 1, error_count: 1 },
    summaries: [
      "This thread has cost $0.50 — $0.50 model, $0.00 compute, over 1 request, 1 failed",
      "tool call — failed: No (1.3s)",
    ],
  },
])("the history reads $summaries", async ({ audit, costs, summaries }) => {
  startFakePlatform({ "GET /projects/b/sessions/t/audit?limit=100": audit, "GET /usage/session-costs/t": costs });
  expect((await callRoute("GET", "history")).rows).toMatchObject(summaries.map((summary) => ({ summary })));
});

test.each([
  { members: [{}], editor: "you" },
  { members: [{}, {}], editor: "someone in your team" },
])("in a team of $members.length, the history says that $editor changed a setting", async (team) => {
  const event = { event_id: "e", actor_type: "human", action: "changed" };
  startFakePlatform({
    "GET /projects/b/sessions/t/audit?limit=100": {
      events: ["settings", "chat"].map((source) => ({ ...event, source })),
    },
    "GET /usage/session-costs/t": 404,
    "GET /accounts/team/members": team.members,
  });
  expect((await callRoute("GET", "history")).rows).toMatchObject([{ actor: team.editor }, { actor: "you" }]);
});
