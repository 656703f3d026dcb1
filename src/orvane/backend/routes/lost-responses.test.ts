// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { createByLocalRoute } from "../router/call-local-route";
import { dispatchLocalRoute } from "../router/router";
import { botRecordFor, prependBot, setBots } from "../runtime/bots/registry";
import { noteBotUse } from "../runtime/bots/warm-sessions";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerBotRoutes } from "./bots";
import { registerMarketplaceRoutes } from "./marketplace";
import { registerMessageRoutes } from "./messages";
import { registerShareRoutes } from "./shares";
import { registerSkillLibraryRoutes } from "./skill-library";
import { registerThreadRoutes } from "./threads";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => undefined,
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));
vi.mock("../runtime/turns/start-turn-engine", () => ({ startTurnEngine: () => {} }));
vi.mock("../runtime/bots/load-bots", async () => {
  const { findBot, listBots } = await import("../runtime/bots/registry");
  return { ensureBotsLoaded: async () => listBots(), loadBot: async (id: string) => findBot(id) };
});
vi.mock("../runtime/turns/send/post-message", () => ({ postUserMessage: () => ({ id: "m" }) }));

registerBotRoutes();
registerThreadRoutes();
registerMessageRoutes();
registerShareRoutes();
registerSkillLibraryRoutes();
registerMarketplaceRoutes();

beforeEach(() => {
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => vi.unstubAllGlobals());

const OLD_INSTALLATION = { session_id: "old", metadata: { item_id: "i" } };
const now = new Date().toISOString();

/** Starts a fake platform that stores what it creates, but loses the first response to each creation. */
function startPlatformLosingResponses(hasWarmSession: boolean) {
  const created: Record<string, unknown>[] = [];
  const hasField = (kind: string) => (record: Record<string, unknown>) => kind in record;
  const creationHandler = (fields: (body: Record<string, unknown>) => object) => (body: Record<string, unknown>) => {
    created.push({ ...fields(body) });
    if (created.length === 1) throw new TypeError("Failed to fetch");
    return created.at(-1);
  };
  const session = creationHandler(({ metadata }) => ({ session_id: `t${created.length}`, metadata }));
  const share = creationHandler(({ preview, mode }) => ({ share_id: `s${created.length}`, ...Object(preview), mode }));
  const project = creationHandler(({ name }) => ({ project_id: "new", name, status: "active", created_at: now }));
  const version = creationHandler(({ body }) => ({ body, version: created.length + 1 }));
  const install = creationHandler(({ id }) => ({ session_id: "i", metadata: { item_id: id } }));
  startFakePlatform({
    "GET /projects": () => [
      { project_id: "b", name: "Tea", status: "active" },
      ...created.filter(hasField("project_id")),
    ],
    "GET /projects/b/sessions": () => created.filter(hasField("session_id")),
    "GET /projects/new/sessions": () => created.filter(hasField("session_id")),
    "GET /projects/b/sessions/t/public-shares": () => ({ shares: created.filter(hasField("share_id")) }),
    "GET /me/skill-library/tea": () => created.at(-1) ?? 404,
    "GET /me/skill-library/cocoa": () => created.at(-1) ?? { body: "New", version: 2 },
    "GET /me/skill-library/cocoa?version=1": { body: "Old", version: 1 },
    "GET /projects/c/sessions": [OLD_INSTALLATION],
    "POST /projects/provision": project,
    "POST /projects/b/sessions": session,
    "POST /projects/new/sessions": session,
    "POST /projects/b/sessions/warm": hasWarmSession ? { session: { session_id: "warm" } } : 404,
    "POST /projects/b/sessions/warm/claim": creationHandler(({ session_id }) => ({ session_id })),
    "POST /projects/b/sessions/t/public-shares": (body: Record<string, unknown>) => ({ share: Object(share(body)) }),
    "POST /projects/b/marketplace/install-session": install,
    "POST /projects/c/marketplace/install-session": install,
    "POST /me/skill-library/tea": version,
    "POST /me/skill-library/cocoa": version,
  });
  return created;
}

function addBot(id: string, sessions: readonly object[] = []) {
  const bot = botRecordFor({ project_id: id, name: "Tea" });
  Object.assign(bot, { sessions, activeThreadId: null });
  prependBot(bot);
  return bot;
}

function postToRoute(attemptId: string, path: string, body: object) {
  const request = { method: "POST", headers: { [ATTEMPT_HEADER]: attemptId }, body: JSON.stringify(body) };
  return dispatchLocalRoute(new Request(`http://localhost/api/${path}`, request));
}

test.each<[what: string, path: string, body: object, made?: number]>([
  ["thread", "bots/b/tasks", {}],
  ["thread from a warm session", "bots/b/tasks", {}],
  ["thread for a first message", "bots/b/messages", { text: "Hi", sendId: "first" }],
  ["bot", "bots", { name: "Tea" }],
  ["link to a page", "bots/b/threads/t/shares", { port: 3000, path: "/a", interactive: true }],
  ["skill version", "skill-library/tea", { body: "Boil water." }],
  ["restored skill version", "skill-library/cocoa/restore", { version: 1 }],
  ["installation", "marketplace/install", { id: "i", botId: "b" }],
  ["bot from a template", "marketplace/install", { id: "i", newBotName: "Tea", type: "registry:project" }, 2],
])("a %s whose response was lost is not created again by a retry", async (what, path, body, made = 1) => {
  setBots([]);
  const bot = addBot("b");
  const created = startPlatformLosingResponses(what.includes("warm"));
  noteBotUse(bot, undefined, 0);
  const first = await postToRoute(what, path, body);
  if (!first?.ok) expect((await postToRoute(what, path, body))?.ok).toBe(true);
  expect(created).toHaveLength(made);
});

test("an installation that failed on one bot is started on another, which has an older one of the same item", async () => {
  setBots([]);
  addBot("b");
  addBot("c", [OLD_INSTALLATION]);
  const created = startPlatformLosingResponses(false);
  expect((await postToRoute("move", "marketplace/install", { id: "i", botId: "b" }))?.ok).toBe(false);
  expect((await postToRoute("move", "marketplace/install", { id: "i", botId: "c" }))?.ok).toBe(true);
  expect(created).toHaveLength(2);
});

test("a step of an import whose response was lost is taken over, not repeated", async () => {
  setBots([]);
  const created = startPlatformLosingResponses(false);
  expect(await createByLocalRoute("/api/bots", { name: "Cocoa" })).toMatchObject({ bot: { id: "new", name: "Cocoa" } });
  expect(created).toHaveLength(1);
});
