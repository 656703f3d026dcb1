// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { saveLastConversation } from "@/lib/conversation/last-conversation";
import { botDraftId } from "@/lib/drafts/draft";
import { readDraft, writeDraft } from "@/lib/drafts/drafts";
import { shownNotices } from "@/lib/notices/notices";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { refreshAccounts } from "@/lib/session/identity";
import { subscribeToFrames } from "../../events/page-events";
import { dispatchLocalRoute } from "../../router/router";
import { registerInstanceRoutes } from "../../routes/instances";
import { registerModelRoutes } from "../../routes/models";
import { type FakePlatform, startFakePlatform } from "../fake-platform";
import { saveBotPrefs } from "../preferences/bot-preferences";
import { serializeBot } from "../serialize/serialize-bot";
import { loadBotAgent, updateAgentConfig } from "./agent";
import { emitBotFrame, onSessionsLoaded, onThreadRemoved } from "./bot-events";
import { type BotRecord, createBotRecord } from "./bot-record";
import { followBotList } from "./follow-bot-list";
import { loadBotsFromCloud, refreshBots } from "./load-bots";
import { archiveBot, provisionBot, renameBot } from "./projects";
import { findBot, listBots, markRoomSeatSessions, prependBot, requireBot, setBots } from "./registry";
import { setThreadRows } from "./thread-rows";
import { createActiveThread, deleteThreadSession, reloadBotSessions, renameThreadSession } from "./thread-sessions";
import { rememberCloudTitle } from "./thread-titles";
import { pollThreadTitle } from "./title-poll";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
  identityRestored: async () => {},
  refreshAccounts: vi.fn(async () => {}),
}));

const project = (id: string, fields = {}) => ({ project_id: id, name: id, status: "active", ...fields });
const session = (id: string, day: number, fields = {}) => ({
  session_id: id,
  updated_at: `2026-05-${String(day).padStart(2, "0")}T00:00:00Z`,
  ...fields,
});
const sessionsOf = (id: string) => `GET /projects/${id}/sessions`;

let platform: FakePlatform;
let frames: StreamFrame[];
let leave: () => void;

beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  localStorage.clear();
  setBots([]);
  frames = [];
  leave = subscribeToFrames(({ frame }) => frames.push(frame));
  platform = startFakePlatform({
    "GET /projects": [project("b1")],
    "GET /projects/b1/detail": {},
    [sessionsOf("b1")]: [session("t1", 1)],
  });
});

afterEach(() => {
  leave();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function botWith(...sessions: ReturnType<typeof session>[]): BotRecord {
  const bot = { ...createBotRecord(project("b1")), sessions, activeThreadId: sessions[0]?.session_id ?? null };
  prependBot(bot);
  return bot;
}

const threadsOf = (bot: BotRecord) => serializeBot(bot).tasks.map(({ threadId }) => threadId);

test("active projects become bots, each opened on the newest thread that is the user's own", async () => {
  markRoomSeatSessions(["seat"]);
  prependBot(createBotRecord(project("gone")));
  platform.responses["GET /projects"] = [
    project("b1", { last_opened_at: "2026-01-01T00:00:00Z" }),
    project("b2", { updated_at: "2026-02-01T00:00:00Z" }),
    project("old", { status: "archived" }),
    "odd",
  ];
  platform.responses[sessionsOf("b1")] = [
    session("t1", 1),
    session("seat", 9),
    session("hidden", 8, { origin: "system" }),
    session("colleague's", 7, { is_owner: false }),
    session("t2", 2),
  ];
  const bots = await loadBotsFromCloud();
  expect(bots.map(({ project }) => project.name)).toEqual(["b2", "b1"]);
  expect(requireBot("b1").activeThreadId).toBe("t2");
  expect(threadsOf(requireBot("b1"))).toEqual(["colleague's", "t2", "t1"]);
  expect(requireBot("b2").activeThreadId).toBeNull();
  expect(frames).toEqual([{ kind: "bot.deleted", botId: "gone" }]);
  expect(refreshAccounts).toHaveBeenCalledOnce(); // a bot is also gone if the user has joined a team
});

test("a failed list request keeps the known bots and threads", async () => {
  await loadBotsFromCloud();
  platform.responses[sessionsOf("b1")] = 500;
  await loadBotsFromCloud();
  expect(threadsOf(requireBot("b1"))).toEqual(["t1"]);
  platform.responses["GET /projects"] = 503;
  await expect(loadBotsFromCloud()).rejects.toThrow("Refused: 503");
  expect(listBots()).toHaveLength(1);
});

test("a bot that a colleague has created or renamed appears by itself, and an unchanged list reloads nothing", async () => {
  await loadBotsFromCloud();
  vi.useFakeTimers();
  const stop = followBotList();
  platform.requests.length = 0;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(platform.requests).toEqual(["GET /projects"]);
  platform.responses["GET /projects"] = [project("b1", { name: "Rose" })];
  await vi.advanceTimersByTimeAsync(60_100);
  expect(frames.at(-1)).toMatchObject({ bot: { id: "b1", name: "Rose" } });
  platform.responses["GET /projects"] = [project("b1"), project("theirs")];
  platform.responses[sessionsOf("theirs")] = [];
  await vi.advanceTimersByTimeAsync(60_100);
  stop();
  expect(frames).toContainEqual(expect.objectContaining({ bot: expect.objectContaining({ id: "theirs" }) }));
});

test("an account's first bot appears by itself if it was created in another window", async () => {
  platform.responses["GET /projects"] = [];
  await loadBotsFromCloud();
  vi.useFakeTimers();
  const stop = followBotList();
  platform.responses["GET /projects"] = [project("b1")];
  await vi.advanceTimersByTimeAsync(60_100);
  stop();
  expect(frames).toContainEqual(expect.objectContaining({ bot: expect.objectContaining({ id: "b1" }) }));
});

test("a thread that was started on another device appears by itself", async () => {
  await loadBotsFromCloud();
  vi.useFakeTimers();
  const stop = followBotList();
  platform.responses["GET /projects"] = [project("b1", { last_opened_at: "2026-05-02T00:00:00Z" })];
  platform.responses[sessionsOf("b1")] = [session("t1", 1), session("phone", 2)];
  await vi.advanceTimersByTimeAsync(60_000);
  expect(frames.at(-1)).toMatchObject({ bot: { tasks: [{ threadId: "phone" }, { threadId: "t1" }] } });
  platform.requests.length = 0;
  await vi.advanceTimersByTimeAsync(60_000);
  stop();
  expect(platform.requests).toEqual(["GET /projects"]);
});

test("if another device renames or deletes a thread of the open bot, the list updates without a reload", async () => {
  platform.responses[sessionsOf("b1")] = [session("t1", 1), session("t2", 2)];
  await loadBotsFromCloud();
  saveLastConversation({ id: "b1" });
  vi.useFakeTimers();
  const stop = followBotList();
  platform.responses[sessionsOf("b1")] = [{ ...session("t1", 1), custom_name: "Groceries" }];
  await vi.advanceTimersByTimeAsync(60_000);
  stop();
  expect(frames.at(-1)).toMatchObject({ bot: { tasks: [{ threadId: "t1", title: "Groceries" }] } });
});

test("if the user renames a bot while its threads are reloaded, the new name stays", async () => {
  platform.responses["GET /projects"] = [project("renamed")];
  platform.responses["PATCH /projects/renamed"] = {};
  platform.responses[sessionsOf("renamed")] = [];
  await loadBotsFromCloud();
  saveLastConversation({ id: "renamed" });
  vi.useFakeTimers();
  const stop = followBotList();
  platform.responses[sessionsOf("renamed")] = async () => {
    await renameBot(requireBot("renamed"), "Ada");
    return [];
  };
  await vi.advanceTimersByTimeAsync(60_000);
  stop();
  expect(frames.at(-1)).toMatchObject({ bot: { id: "renamed", name: "Ada" } });
});

test("messages that another device adds to the current thread appear without a reload", async () => {
  const saved = "GET /projects/b1/sessions/t1/transcript?shape=sync&history=true&limit=200";
  const say = (text: string) => {
    const info = { id: text, role: "assistant", time: { created: 1, completed: 2 } };
    platform.responses[saved] = {
      available: true,
      source: "mirror",
      messages: [{ info, parts: [{ id: `part of ${text}`, type: "text", text }] }],
    };
  };
  const rows = () => requireBot("b1").messages.get("t1");
  say("Morning");
  await loadBotsFromCloud();
  expect(rows()).toMatchObject([{ text: "Morning" }]);
  vi.useFakeTimers();
  const stop = followBotList();
  say("Evening");
  platform.responses["GET /projects"] = [project("b1", { last_opened_at: "2026-05-02T00:00:00Z" })];
  platform.responses[sessionsOf("b1")] = [session("t1", 2)];
  await vi.advanceTimersByTimeAsync(60_000);
  stop();
  expect(rows()?.at(-1)).toMatchObject({ text: "Evening" });
});

test("a failed thread list makes the refresh throw with the reason, and is retried", async () => {
  vi.useFakeTimers();
  platform.responses[sessionsOf("b1")] = 500;
  const refresh = expect(refreshBots()).rejects.toThrow("Couldn't list the threads of b1: Refused: 500");
  await vi.advanceTimersByTimeAsync(100);
  await refresh;
  platform.responses[sessionsOf("b1")] = [session("t1", 1)];
  await vi.advanceTimersByTimeAsync(16_000);
  expect(frames.at(-1)).toMatchObject({ kind: "bot", bot: { threadId: "t1" } });
});

test("agents that could not be loaded at the start are loaded later", async () => {
  vi.useFakeTimers();
  platform.responses["GET /projects/b1/detail"] = 503;
  platform.responses[`GET ${configPath}`] = { block: { opencode: { description: "Helps" } } };
  await Promise.all([refreshBots(), vi.advanceTimersByTimeAsync(1000)]);
  platform.responses["GET /projects/b1/detail"] = { metadata: { default_agent: "general" } };
  await vi.advanceTimersByTimeAsync(16_000);
  expect(frames.at(-1)).toMatchObject({ kind: "bot", bot: { description: "Helps" } });
});

test("bots get the default model even if it loads after them, or only at the second try", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  registerInstanceRoutes();
  registerModelRoutes();
  await loadBotsFromCloud();
  const requestRoute = (path: string) => dispatchLocalRoute(new Request(`http://localhost${path}`));
  platform.responses["GET /projects/b1/model-picker"] = 503;
  await requestRoute("/api/instances");
  const models = { "zendrel/harbor": {}, "zendrel/alder": {} };
  for (const [path, model] of [
    ["/api/bots/b1/models", "harbor"],
    ["/api/instances", "alder"],
  ]) {
    platform.responses["GET /projects/b1/model-picker"] = { models, defaultModel: `zendrel/${model}` };
    await requestRoute(path ?? "");
    expect(frames.at(-1)).toMatchObject({ kind: "bot", bot: { modelSelection: { model } } });
  }
});

test("a bot archived on another device is removed with its threads, and late updates do not restore it", async () => {
  const bot = botWith(session("typed", 1));
  // The bot was already archived when the user sent this message, so it never arrived.
  bot.messages.set("typed", [{ id: "m", role: "user", kind: "text", text: "a whole one", at: 1 }]);
  writeDraft(botDraftId("b1", "typed"), { text: "half a thought" });
  const removed: string[] = [];
  const stop = onThreadRemoved((_, threadId) => removed.push(threadId));
  platform.responses["GET /projects"] = [];
  await loadBotsFromCloud();
  stop();
  emitBotFrame(bot);
  expect(removed).toEqual(["typed"]);
  expect(frames).toEqual([{ kind: "bot.deleted", botId: "b1" }]);
  const text = expect.stringContaining("a whole one half a thought");
  expect(shownNotices.get().notices).toMatchObject([{ text, title: "b1 is no longer available" }]);
});

test("what was typed in an open thread moves to the next one if it is deleted elsewhere", async () => {
  const bot = botWith(session("t2", 2), session("t1", 1));
  const row = (id: string, text: string, turnId?: string) =>
    ({ id, role: "user", kind: "text", text, at: 1, ...(turnId && { turnId }) }) as const;
  bot.messages.set("t2", [row("a", "Answered", "msg"), row("b", "Refused")]);
  writeDraft("bot:b1:t2", { text: "Typed" });
  await reloadBotSessions(bot);
  expect(readDraft("bot:b1:t1").text).toBe("Refused\n\nTyped");
  expect(readDraft("bot:b1:t2").text).toBe("");
});

test("a stale list from the platform does not undo local changes", async () => {
  const bot = botWith(session("t1", 1), session("t2", 2));
  platform.responses["POST /projects/b1/sessions"] = session("t3", 3);
  platform.responses["PATCH /projects/b1/sessions/t1"] = {};
  platform.responses["DELETE /projects/b1/sessions/t2"] = {};
  await createActiveThread(bot, "Plans");
  await renameThreadSession(bot, "t1", "Tea");
  await deleteThreadSession(bot, "t2");
  platform.responses[sessionsOf("b1")] = [session("t1", 1, { name: "Old" }), session("t2", 2)];
  await reloadBotSessions(bot);
  expect(serializeBot(bot).tasks.map(({ threadId, title }) => `${threadId} ${title}`)).toEqual(["t3 ", "t1 Tea"]);
  expect(bot.activeThreadId).toBe("t3");

  platform.responses["PATCH /projects/b1"] = {};
  await renameBot(bot, "Ada");
  await loadBotsFromCloud();
  expect(serializeBot(bot).name).toBe("Ada");

  platform.responses["POST /projects/provision"] = project("b9");
  platform.responses["DELETE /projects/b1"] = {};
  await provisionBot({ name: " " });
  await archiveBot(bot);
  await loadBotsFromCloud();
  expect(listBots().map(({ project }) => project.project_id)).toEqual(["b9"]);
});

test("new bots differ in colour and body", async () => {
  for (const id of ["b1", "b2", "b3", "b4", "b5"]) {
    platform.responses["POST /projects/provision"] = project(id);
    await provisionBot({});
  }
  const bots = listBots().map(serializeBot);
  expect(new Set(bots.map(({ color }) => color)).size).toBe(5);
  expect(new Set(bots.map(({ mascotBody }) => mascotBody)).size).toBe(5);
});

test("a late response to an earlier request does not overwrite a newer one", async () => {
  const bot = botWith(session("t1", 1));
  let answerFirst = (_sessions: object[]) => {};
  platform.responses[sessionsOf("b1")] = () => new Promise((resolve) => (answerFirst = resolve));
  const first = reloadBotSessions(bot);
  await vi.waitFor(() => expect(platform.requests).toHaveLength(1));
  platform.responses[sessionsOf("b1")] = [session("new", 3)];
  await reloadBotSessions(bot);
  answerFirst([session("t1", 1)]);
  await first;
  expect(threadsOf(bot)).toEqual(["new"]);
});

test.each([
  { answer: {}, left: ["t1"] },
  { answer: 404, left: ["t1"] },
  { answer: 409, left: ["t2", "t1"] },
])("a thread is removed only if the platform deleted it ($answer)", async ({ answer, left }) => {
  const bot = botWith(session("t2", 2), session("t1", 1));
  platform.responses["DELETE /projects/b1/sessions/t2"] = answer;
  await deleteThreadSession(bot, "t2").catch(() => {});
  expect(threadsOf(bot)).toEqual(left);
  expect(bot.activeThreadId).toBe(left[0]);
});

test("two threads created at once do not share a warm session", async () => {
  const bot = botWith();
  platform.responses["POST /projects/b1/sessions/warm"] = { session: session("warm", 1) };
  platform.responses["POST /projects/b1/sessions/warm/claim"] = session("warm", 1);
  platform.responses["POST /projects/b1/sessions"] = session("cold", 1);
  const { noteBotUse } = await import("./warm-sessions");
  noteBotUse(bot);
  const made = await Promise.all([createActiveThread(bot), createActiveThread(bot)]);
  expect(made.map(({ session_id: id }) => id).sort()).toEqual(["cold", "warm"]);
});

test("thread creation retries without the agent name if the platform no longer declares it", async () => {
  const bot = botWith();
  bot.agent = { name: "old", description: "", prompt: "", model: null };
  platform.responses["POST /projects/b1/sessions"] = ({ agent_name }: Record<string, unknown>) => {
    if (!agent_name) return session("t1", 1);
    platform.responses["POST /projects/b1/sessions"] = session("t1", 1);
    throw new Error(`The agent "${agent_name}" is NOT declared`);
  };
  expect(await createActiveThread(bot, "Tea")).toMatchObject({ session_id: "t1" });
  expect(platform.requests.at(-1)).toBe('POST /projects/b1/sessions {"name":"Tea"}');
});

const configPath = "/projects/b1/agents/general/config";

test("updating the agent keeps the other fields, including ones changed on another device", async () => {
  const bot = botWith();
  const stored = { prompt: "Be kind.", description: "Helps", model: "m1" };
  platform.responses["GET /projects/b1/detail"] = { config: { agents: [{ name: "general" }] } };
  platform.responses[`GET ${configPath}`] = () => ({ block: { opencode: { ...stored } } });
  platform.responses[`PUT ${configPath}`] = ({ opencode }: { opencode: object }) => Object.assign(stored, opencode);
  await loadBotAgent(bot);
  stored.prompt = "Be brief.";
  await Promise.all([updateAgentConfig(bot, { description: "Writes" }), updateAgentConfig(bot, { model: "m2" })]);
  expect(stored).toEqual({ prompt: "Be brief.", description: "Writes", model: "m2" });
  expect(serializeBot(bot)).toMatchObject({ soul: "Be brief.", modelSelection: { model: "m2" } });
});

test("two windows that update different fields of an agent at the same moment both succeed", async () => {
  let lastWork: Promise<unknown> = Promise.resolve();
  const request = (_name: string, _options: LockOptions, work: () => Promise<unknown>) =>
    (lastWork = lastWork.then(work));
  vi.stubGlobal("navigator", { locks: { request } });
  const stored = { prompt: "Be kind.", description: "Helps", model: "m1" };
  platform.responses["GET /projects/b1/detail"] = { config: { agents: [{ name: "general" }] } };
  platform.responses[`GET ${configPath}`] = () => ({ block: { opencode: { ...stored } } });
  platform.responses[`PUT ${configPath}`] = ({ opencode }: { opencode: object }) => Object.assign(stored, opencode);
  const [bot, inOtherWindow] = [botWith(), botWith()];
  await Promise.all([
    updateAgentConfig(bot, { prompt: "Be brief." }),
    updateAgentConfig(inOtherWindow, { model: "m2" }),
  ]);
  expect(stored).toEqual({ prompt: "Be brief.", description: "Helps", model: "m2" });
});

test.each([
  { agentDescription: "Hers", shown: "Hers" },
  { agentDescription: "Generic Orvane general knowledge worker.", shown: "Mine" }, // a recipe's bot
])("a bot's own description is replaced once another member has changed it ($shown)", async (example) => {
  const bot = botWith();
  saveBotPrefs("b1", { description: "Mine" });
  platform.responses["GET /projects/b1/detail"] = { config: { agents: [{ name: "general" }] } };
  platform.responses[`GET ${configPath}`] = { block: { opencode: { description: example.agentDescription } } };
  await loadBotAgent(bot);
  expect(serializeBot(bot).description).toBe(example.shown);
});

test("a default model that was chosen on another device applies to a new thread and, soon after, everywhere", async () => {
  const bot = botWith();
  bot.agent = { name: "general", description: "", prompt: "", model: "m1" };
  platform.responses["GET /projects/b1/detail"] = { config: { agents: [{ name: "general" }] } };
  platform.responses[`GET ${configPath}`] = { block: { opencode: { model: "m2" } } };
  platform.responses["POST /projects/b1/sessions"] = session("t1", 1);
  await createActiveThread(bot, "Plans");
  await vi.waitFor(() => expect(serializeBot(bot).modelSelection.model).toBe("m2"));

  platform.responses[`GET ${configPath}`] = { block: { opencode: { model: "m3" } } };
  platform.responses["GET /projects"] = [project("b1", { updated_at: "2026-05-02T00:00:00Z" })];
  vi.useFakeTimers();
  const stop = followBotList();
  await vi.advanceTimersByTimeAsync(60_100);
  stop();
  expect(serializeBot(bot).modelSelection.model).toBe("m3");
});

test("a prompt that somebody else has changed is not overwritten, one's own earlier text is", async () => {
  const bot = botWith();
  const stored = { prompt: "Be kind.", description: "", model: "m1" };
  platform.responses["GET /projects/b1/detail"] = { config: { agents: [{ name: "general" }] } };
  platform.responses[`GET ${configPath}`] = () => ({ block: { opencode: { ...stored } } });
  let isResponseLost = false;
  platform.responses[`PUT ${configPath}`] = ({ opencode }: { opencode: object }) => {
    Object.assign(stored, opencode);
    if (isResponseLost) throw new TypeError("Failed to fetch");
    return {};
  };
  await updateAgentConfig(bot, { prompt: "Be" }, "Be kind.");
  isResponseLost = true;
  await expect(updateAgentConfig(bot, { prompt: "Be b" }, "Be kind.")).rejects.toThrow();
  isResponseLost = false;
  await updateAgentConfig(bot, { prompt: "Be brief." }, "Be kind."); // the user has continued typing during the first save
  stored.prompt = "Be bold.";
  await expect(updateAgentConfig(bot, { prompt: "Be brief!" }, "Be kind.")).rejects.toThrow("somebody has changed");
  expect([stored.prompt, bot.agent?.prompt]).toEqual(["Be bold.", "Be bold."]);
  await updateAgentConfig(bot, { prompt: "Be brief!" }, "Be bold.");
  expect(stored.prompt).toBe("Be brief!");
});

test("an agent that fails to load is neither updated nor treated as empty", async () => {
  const bot = botWith();
  platform.responses["GET /projects/b1/detail"] = { metadata: { default_agent: "general" } };
  platform.responses[`GET ${configPath}`] = 503;
  await expect(loadBotAgent(bot)).rejects.toThrow("Refused: 503");
  await expect(updateAgentConfig(bot, { model: "m" })).rejects.toThrow("Refused: 503");
  expect(platform.requests.some((request) => request.startsWith("PUT"))).toBe(false);
  expect(bot.agent).toBeNull();
  platform.responses["GET /projects/b1/detail"] = { config: { agents: [{ name: "a" }, { name: "b" }] } };
  await expect(updateAgentConfig(bot, { model: "m" })).rejects.toThrow("declares no agent");
});

test("an agent's title survives a session reload and never overrides the user's title", async () => {
  const bot = botWith(session("t1", 1), session("t2", 2, { custom_name: "Mine" }));
  expect(rememberCloudTitle(bot, "t1", "New session - 5 May")).toBe(false);
  expect(rememberCloudTitle(bot, "t1", " Tea ")).toBe(true);
  expect(rememberCloudTitle(bot, "t2", "Tea")).toBe(false);
  await reloadBotSessions(bot);
  expect(serializeBot(bot).tasks.map(({ title }) => title)).toEqual(["Tea"]);
  expect(findBot("b1")).toBe(bot);
});

test("a new thread is polled until the platform has generated its title", async () => {
  vi.useFakeTimers();
  const bot = botWith(session("untitled", 1));
  let polls = 0;
  platform.responses[sessionsOf("b1")] = () => {
    polls += 1;
    return [session("untitled", 1, { name: polls < 3 ? "" : "Tea" })];
  };
  pollThreadTitle(bot, "untitled");
  pollThreadTitle(bot, "untitled");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(polls).toBe(3);
  expect(frames).toMatchObject([{ kind: "bot", bot: { tasks: [{ title: "Tea" }] } }]);
});

test("overlapping first loads share one record for each bot", async () => {
  startFakePlatform({ "GET /projects": [project("shared")], [sessionsOf("shared")]: [session("t1", 1)] });
  const announced = new Set<BotRecord>();
  const stop = onSessionsLoaded((bot) => announced.add(bot));
  await Promise.all([loadBotsFromCloud(), loadBotsFromCloud()]);
  stop();
  expect(announced.size).toBe(1);
  expect(announced.has(requireBot("shared"))).toBe(true);
});

test("a thread that the start-up cache lacks is found once the platform has listed it", async () => {
  vi.resetModules();
  const [{ loadBotOfThread }, registry] = await Promise.all([import("./load-bots"), import("./registry")]);
  registry.setBots([createBotRecord({ project_id: "b1", name: "b1" })]);
  expect((await loadBotOfThread("t1"))?.project.project_id).toBe("b1");
});

test("a thread's new last row moves the shown branch, and a late change of that row does not", () => {
  const bot = botWith(session("t1", 1));
  const rowsOf = (...texts: string[]) =>
    texts.map((text, index) => ({ id: `${index}`, role: "bot", kind: "text", at: 1, text }) as const);
  for (const rows of [rowsOf("Tea"), rowsOf("Tea at four"), rowsOf("Tea at four", "Coffee")]) {
    setThreadRows(bot, "t1", rows);
  }
  expect(frames.flatMap((frame) => (frame.kind === "thread" ? frame.activeLeafId : []))).toEqual(["0", "1"]);
});
