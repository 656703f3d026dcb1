import type { RuntimeToolPart } from "@shared/runtime/messages";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import type { RoutineRun } from "@/lib/records/routine";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { subscribeToFrames } from "../events/page-events";
import { dispatchLocalRoute } from "../router/router";
import { lastOpenTime } from "../runtime/bots/boot-cache";
import { setThreadWaiting } from "../runtime/bots/bot-events";
import { type BotRecord, createBotRecord } from "../runtime/bots/bot-record";
import { findBot, listBots, setBots } from "../runtime/bots/registry";
import { reloadBotSessions } from "../runtime/bots/thread-sessions";
import { type FakePlatform, startFakePlatform } from "../runtime/fake-platform";
import { readBotPrefs } from "../runtime/preferences/bot-preferences";
import { refreshAutomations } from "../runtime/routines/automations";
import { followRuns } from "../runtime/routines/follow-runs";
import { type LiveThread, liveRecordFor } from "../runtime/threads/live-threads";
import { refreshAfterOwnSetup } from "../runtime/turns/effects/own-setup";
import { beginTurn } from "../runtime/turns/turn";
import { registerRoutineChangeRoutes } from "./routine-changes";
import { registerRoutineRoutes } from "./routines";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token", currentIdentity: () => ({}) }));
const loading = vi.hoisted(() => ({ loadBots: () => {} }));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => loading.loadBots() }));
vi.mock("../runtime/bots/boot-cache", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  lastOpenTime: vi.fn(),
}));
vi.mock("../runtime/turns/live-stream", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  openLiveThread: () => Promise.reject(new Error("still connecting")),
}));

registerRoutineRoutes();
registerRoutineChangeRoutes();
vi.spyOn(console, "warn").mockReturnValue();
vi.spyOn(console, "info").mockReturnValue();

const frames: StreamFrame[] = [];
subscribeToFrames(({ frame }) => frames.push(frame));

let platform: FakePlatform;
let triggers: Record<string, unknown>[];
const runAt = "2026-05-04T09:00:00.000Z";
const trigger = {
  slug: "tea",
  name: "Tea",
  type: "cron",
  prompt_template: "say: Tea",
  enabled: true,
  cron: "0 9 * * *",
};

beforeEach(() => {
  const bots = ["ada", "bea"].map((id) => createBotRecord({ project_id: id, name: id }));
  for (const bot of bots) bot.agent = { name: "general", description: "", prompt: "", model: null };
  setBots(bots.map((bot) => ({ ...bot, activeThreadId: "open" })));
  triggers = [trigger];
  platform = startFakePlatform({
    "GET /projects/ada/triggers": () => ({ triggers }),
    "GET /projects/bea/triggers": [],
    "POST /projects/ada/triggers": (created: Record<string, unknown>) => {
      triggers = [...triggers, created];
      return {};
    },
    "PATCH /projects/ada/triggers/tea": (changes: object) => {
      triggers = triggers.map((known) => ({ ...known, ...changes }));
      return triggers;
    },
  });
});
afterEach(() => vi.unstubAllGlobals());

async function callRoute(method: string, path: string, body?: object, attemptId?: string) {
  frames.length = 0;
  const request = new Request(`http://localhost/api/${path}`, {
    method,
    ...(attemptId && { headers: { [ATTEMPT_HEADER]: attemptId } }),
    ...(body && { body: JSON.stringify(body) }),
  });
  const response = await dispatchLocalRoute(request);
  return { status: response?.status, ...(await response?.json()) };
}

test("creates a routine with defaults, and changes it", async () => {
  const { status, routine } = await callRoute("POST", "routines", { botId: "ada", durationMinutes: 45 });
  expect([status, routine.name, routine.resultsThreadId]).toEqual([201, "Routine", "open"]);
  expect(triggers[1]).toMatchObject({ agent: "general", cron: "0 9 * * 1,2,3,4,5", prompt_template: "" });
  expect(frames[0]).toEqual({ kind: "routine", routine });
  const sessions = [{ session_id: "open", metadata: { cloud_room: "r" } }, { session_id: "own" }];
  Object.assign(findBot("ada") ?? {}, { sessions });
  expect((await callRoute("POST", "routines", { botId: "ada" })).routine.resultsThreadId).toBe("own");
  expect((await callRoute("POST", "routines", { botId: "nobody" })).error).toBe("Pick a bot for this routine");

  const once = { type: "once", at: Date.parse(runAt) };
  expect((await callRoute("PATCH", "routines/ada:tea", { schedule: once })).routine.schedule).toEqual(once);
  expect(triggers[0]).toMatchObject({ cron: null, run_at: runAt });
  expect((await callRoute("PATCH", "routines/ada:gone", { durationMinutes: 5 })).status).toBe(404);
});

test("a routine that a bot has created itself is known at once, so that its runs are followed", async () => {
  await callRoute("GET", "routines");
  triggers = [trigger, { ...trigger, slug: "own", name: "Own" }];
  const part: RuntimeToolPart = {
    ...{ id: "p", messageID: "m", sessionID: "s", type: "tool", tool: "bash" },
    state: { status: "completed", input: { command: "orvane routines create '{}'" } },
  };
  refreshAfterOwnSetup({ bot: findBot("ada") } as LiveThread, part);
  await expect.poll(() => frames).toMatchObject([{ kind: "routine", routine: { id: "ada:own" } }]);
});

test.each(["routines", "webhooks"])("of two quick changes to one of the %s, the later one holds", async (kind) => {
  triggers = [{ ...trigger, type: kind === "routines" ? "cron" : "webhook" }];
  platform.responses["PATCH /projects/ada/triggers/tea"] = async (changes: { readonly name: string }) => {
    if (changes.name === "First") await new Promise((resolve) => setTimeout(resolve, 50));
    triggers = triggers.map((known) => ({ ...known, ...changes }));
    return triggers;
  };
  await Promise.all(["First", "Second"].map((name) => callRoute("PATCH", `${kind}/ada:tea`, { name })));
  expect(triggers).toMatchObject([{ name: "Second" }]);
  expect(frames.at(-1)).toMatchObject({ [kind.slice(0, -1)]: { name: "Second" } });
});

test("a request right after the page has loaded waits for the bots", async () => {
  const bots = listBots();
  for (const [method, path] of [["POST", "routines"] as const, ["PATCH", "routines/ada:tea"] as const]) {
    setBots([]);
    loading.loadBots = () => setBots(bots);
    expect(await callRoute(method, path, { botId: "ada", enabled: false })).toMatchObject({
      routine: { enabled: false },
    });
  }
  loading.loadBots = () => {};
});

test.each(["routines", "webhooks"])("new instructions for one of the %s do not erase somebody else's", async (kind) => {
  triggers = [{ ...trigger, type: kind === "routines" ? "cron" : "webhook" }];
  const saveRoutine = (prompt: string, promptBefore?: string) =>
    callRoute("PATCH", `${kind}/ada:tea`, { prompt, promptBefore });
  expect(await saveRoutine("First", "say: Tea")).toMatchObject({ status: 200 });
  triggers = triggers.map((known) => ({ ...known, prompt_template: "Theirs" }));
  expect(await saveRoutine("Mine", "First")).toMatchObject({
    status: 409,
    error: expect.stringContaining("Somebody"),
  });
  expect(frames.at(-1)).toMatchObject({ [kind.slice(0, -1)]: { prompt: "Theirs" } }); // the user can now read it
  expect(triggers[0]).toMatchObject({ prompt_template: "Theirs" });
  expect(await saveRoutine("Mine")).toMatchObject({ status: 200 });
});

test.each(["routines", "webhooks"])("trying again after the answer was lost creates one of the %s", async (kind) => {
  const path = "/projects/ada/triggers";
  const create = platform.responses[`POST ${path}`] as (created: object) => object;
  platform.responses[`POST ${path}`] = (created: object) => create(created) && 502;
  const fields = { botId: "ada", name: "Report", prompt: "first" };
  expect((await callRoute("POST", kind, fields, kind)).status).toBe(502);
  const slug = triggers[1]?.slug;
  platform.responses[`PATCH ${path}/${slug}`] = (changes: object) => {
    triggers = triggers.map((known) => (known.slug === slug ? { ...known, ...changes } : known));
    return triggers;
  };
  expect((await callRoute("POST", kind, { ...fields, prompt: "second" }, kind)).status).toBe(201);
  expect(triggers.slice(1)).toMatchObject([{ name: "Report", prompt_template: "second" }]);
});

test.each([
  { fields: { last_status: "running" }, status: "running" },
  { fields: { last_status: "failed", last_error: "Out of tea" }, status: "failed" },
  { fields: { last_status: "cancelled", last_error: "Stopped" }, status: "cancelled" },
  { fields: { last_status: "fired" }, transcript: { role: "user" }, status: "running" },
  // The only reply is older than the run, because the thread collects the results of several runs.
  {
    fields: { last_status: "fired" },
    transcript: { role: "assistant", created: "2026-05-03T09:00:00Z", completed: "2026-05-03T09:00:01Z" },
    status: "running",
  },
  {
    fields: { last_status: "fired" },
    transcript: { role: "assistant", created: runAt, completed: runAt, error: { message: "x" } },
    status: "failed",
  },
  {
    fields: { last_status: "fired" },
    transcript: { role: "assistant", created: runAt, completed: runAt, error: { name: "MessageAbortedError" } },
    status: "cancelled",
  },
  // A colleague's run, whose thread the user may not read.
  { fields: { last_status: "fired" }, transcript: 404, status: "completed" },
])("a run with $fields and $transcript is $status", async ({ fields, transcript, status }) => {
  const slug = `tea-${JSON.stringify({ fields, transcript }).length}`;
  triggers = [{ ...trigger, slug, session_id: "run", last_fired_at: runAt, ...fields }];
  platform.responses["GET /projects/ada/sessions/run/transcript?limit=2&chars=80"] =
    typeof transcript === "number" ? transcript : { available: true, messages: transcript ? [transcript] : [] };
  const { runs } = await callRoute("GET", "routines");
  expect(runs).toMatchObject([{ id: `ada:${slug}:${Date.parse(runAt)}`, status, threadId: "run" }]);
});

test("a run whose thread waits for the user is waiting, until the user has answered", async () => {
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", new EventTarget());
  const stop = followRuns();
  const bot = findBot("ada") ?? expect.fail();
  const latestRun = () => frames.flatMap((frame) => (frame.kind === "routine.run" ? frame.run : [])).at(-1);
  triggers = [{ ...trigger, slug: "waits", session_id: "run", last_fired_at: runAt, last_status: "running" }];
  await callRoute("GET", "routines");
  setThreadWaiting(bot, "run", true);
  expect(latestRun()).toMatchObject({ status: "waiting", threadId: "run" });
  expect(latestRun()).not.toHaveProperty("finishedAt");
  expect((await callRoute("POST", "routines/ada:waits/run")).error).toContain("waiting for your answer");
  setThreadWaiting(bot, "run", false);
  expect(latestRun()).toMatchObject({ status: "running" });
  stop();
});

test("a run keeps its thread if the user then chooses another one for the results", async () => {
  const bot = findBot("ada") ?? expect.fail();
  triggers = [{ ...trigger, slug: "moved", session_id: "run", last_fired_at: runAt, last_status: "running" }];
  await callRoute("GET", "routines");
  setThreadWaiting(bot, "run", true);
  triggers = triggers.map((known) => ({ ...known, session_mode: "pinned", session_id: "chosen" }));
  const { routines, runs } = await callRoute("GET", "routines");
  expect(routines).toMatchObject([{ resultsThreadId: "chosen" }]);
  expect(runs).toMatchObject([{ threadId: "run", status: "waiting" }]); // Stop must not end the work in "chosen"
});

const MINUTE_MS = 60_000;

test.each([
  // Timers stand still while the machine sleeps.
  { type: "cron", when: "the machine slept", noticed: { kind: "routine.run" } },
  { type: "cron", when: "the machine slept and the network came up late", outage: 2, noticed: { kind: "routine.run" } },
  { type: "cron", when: "this machine's clock was ahead", delay: 5, noticed: { kind: "routine.run" } },
  { type: "webhook", when: "the window was hidden", visibilityState: "hidden", noticed: { kind: "webhook" } },
])("a $type run is noticed within a minute if $when", async (given) => {
  const { type, visibilityState = "visible", outage = 0, delay = 0, noticed } = given;
  vi.useFakeTimers({ now: new Date(runAt).getTime() - 8 * 60 * MINUTE_MS });
  onTestFinished(() => void vi.useRealTimers());
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", Object.assign(new EventTarget(), { visibilityState }));
  const stop = followRuns();
  const nightly = { ...trigger, slug: `nightly-${type}-${outage}-${delay}`, type };
  triggers = [type === "webhook" ? { ...nightly, cron: null } : nightly];
  await callRoute("GET", "routines");
  vi.setSystemTime(new Date(runAt).getTime() + MINUTE_MS);
  await vi.advanceTimersByTimeAsync(delay * MINUTE_MS);
  triggers = triggers.map((known) => ({ ...known, session_id: "run", last_fired_at: runAt, last_status: "running" }));
  frames.length = 0;
  const path = "GET /projects/ada/triggers";
  const { [path]: list } = platform.responses;
  if (outage > 0) platform.responses[path] = 503;
  await vi.advanceTimersByTimeAsync(outage * MINUTE_MS);
  platform.responses[path] = list;
  await vi.advanceTimersByTimeAsync(MINUTE_MS + 1000);
  expect(frames).toContainEqual(expect.objectContaining(noticed));
  stop();
});

test.each([
  { last_status: "completed", notified: [{ title: "ada finished", body: "Tea" }] },
  { last_status: "completed", wasRunning: true, notified: [{ title: "ada finished", body: "Tea" }] },
  { last_status: "completed", wasRunning: true, isNew: true, notified: [{ title: "ada finished", body: "Tea" }] },
  { last_status: "completed", isNew: true, isUserThread: true, notified: [{ title: "ada finished", body: "Tea" }] },
  { last_status: "failed", last_error: "Out of tea", notified: [{ title: "ada hit an error", body: "Out of tea" }] },
  { last_status: "cancelled", notified: [] },
])("a run that ends before the page is connected, as $last_status, notifies once", async (run) => {
  const { notified, wasRunning = false, isNew = false, isUserThread = false, ...ending } = run;
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", new EventTarget());
  const stop = followRuns();
  const notifications = () => frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification : []));
  const refresh = () => refreshAutomations([findBot("ada") ?? expect.fail()]);
  const threadId = `run-${ending.last_status}-${wasRunning}-${isNew}-${isUserThread}`;
  const sessions = [{ session_id: threadId }];
  // A new thread is listed only after the run has ended.
  let listThread = () => {};
  const listed = new Promise<void>((resolve) => {
    listThread = resolve;
  });
  if (!isNew) listThread();
  Object.assign(findBot("ada") ?? {}, { sessions: isNew ? [] : sessions });
  platform.responses["GET /projects/ada/sessions"] = () => listed.then(() => sessions);
  const ended = { ...trigger, slug: threadId, session_id: threadId, ...ending };
  frames.length = 0;
  // A run from before the page was opened must not notify, because the user may have seen its result.
  triggers = isUserThread ? [] : [{ ...ended, last_fired_at: "2026-05-03T09:00:00.000Z" }];
  await refresh();
  expect(notifications()).toEqual([]);
  // The user has opened the thread, but has not seen the result, because its computer sleeps.
  if (isUserThread) liveRecordFor(findBot("ada") ?? expect.fail(), threadId);
  if (wasRunning) {
    triggers = [{ ...ended, last_fired_at: runAt, last_status: "running" }];
    await refresh();
    await expect.poll(() => platform.requests).toContain("GET /projects/ada/sessions");
  }
  triggers = [{ ...ended, last_fired_at: runAt }];
  await refresh();
  await refresh();
  listThread();
  await expect.poll(notifications).toMatchObject(notified);
  expect(readBotPrefs("ada").threadUnread?.[threadId]).toBe(notified.length > 0 || undefined);
  stop();
});

test.each(["unlisted", "listed", "opened"])(
  "of several webhook runs between two fetches, each thread is marked as unread unless the user has opened it (%s)",
  async (state) => {
    vi.stubGlobal("window", new EventTarget());
    vi.stubGlobal("document", new EventTarget());
    const stop = followRuns();
    const refresh = () => refreshAutomations([findBot("ada") ?? expect.fail()]);
    const threadOf = (second: number, slug = "builds") => ({
      session_id: `${state}-${second}`,
      created_at: `2026-05-04T09:00:0${second}.000Z`,
      metadata: { trigger_slug: slug },
    });
    const builds = { ...trigger, slug: "builds", type: "webhook", cron: null };
    Object.assign(findBot("ada") ?? {}, { sessions: [threadOf(1)] });
    triggers = [{ ...builds, session_id: `${state}-1`, last_fired_at: "2026-05-04T09:00:01.000Z" }];
    await refresh();
    // Thread 3 belongs to another webhook, and thread 5 is newer than the listed run, so neither becomes unread.
    platform.responses["GET /projects/ada/sessions"] = [1, 2, 4, 5]
      .map((at) => threadOf(at))
      .concat(threadOf(3, "tea"));
    triggers = [{ ...builds, session_id: `${state}-4`, last_fired_at: runAt, last_status: "completed" }];
    const ada = findBot("ada") ?? expect.fail();
    if (state !== "unlisted") await reloadBotSessions(ada);
    const read = state === "opened" ? [`${state}-2`, `${state}-4`] : [];
    // These threads are open, but have no stream yet, because their computers are still waking.
    for (const threadId of read) liveRecordFor(ada, threadId);
    await refresh();
    const unread = () => Object.keys(readBotPrefs("ada").threadUnread ?? {}).filter((id) => id.startsWith(`${state}-`));
    await expect.poll(unread).toEqual([`${state}-2`, `${state}-4`].filter((threadId) => !read.includes(threadId)));
    stop();
  },
);

test("the threads of runs that took place while the app was closed are unread, but not those of earlier runs", async () => {
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", new EventTarget());
  vi.mocked(lastOpenTime).mockReturnValue(Date.parse("2026-12-30T18:00Z"));
  onTestFinished(() => void vi.mocked(lastOpenTime).mockReset());
  const stop = followRuns();
  const runOn = (day: string, slug: string) => {
    const created_at = `${day}T07:00:00.000Z`;
    return { session_id: `${slug} ${day}`, created_at, metadata: { trigger_slug: slug } };
  };
  const days = ["2026-12-30", "2026-12-31", "2027-01-01"];
  const sessions = [...days.map((day) => runOn(day, "news")), runOn("2026-12-30", "weekly")];
  const lastRun = (day: string, session_id: string) => ({ session_id, last_fired_at: `${day}T07:00:00.000Z` });
  Object.assign(findBot("ada") ?? {}, { sessions: [...sessions, { session_id: "brief" }, { session_id: "stopped" }] });
  triggers = [
    { ...trigger, slug: "news", ...lastRun("2027-01-01", "news 2027-01-01") },
    { ...trigger, slug: "weekly", ...lastRun("2026-12-30", "weekly 2026-12-30") },
    { ...trigger, slug: "brief", session_mode: "pinned", ...lastRun("2027-01-01", "brief") },
    { ...trigger, slug: "stopped", ...lastRun("2027-01-01", "stopped"), last_status: "cancelled" },
  ];
  frames.length = 0;
  await refreshAutomations([findBot("ada") ?? expect.fail()]);
  const unread = Object.keys(readBotPrefs("ada").threadUnread ?? {});
  const listed = [...sessions.map(({ session_id }) => session_id), "brief", "stopped"];
  expect(listed.filter((id) => unread.includes(id))).toEqual(["news 2026-12-31", "news 2027-01-01", "brief"]);
  expect(frames.some(({ kind }) => kind === "notify")).toBe(false);
  stop();
});

test("a run whose routine is deleted does not stay running after it has ended", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  triggers = [{ ...trigger, slug: "brief", session_id: "run", last_fired_at: runAt, last_status: "running" }];
  const messages: object[] = [];
  for (const query of ["limit=2&chars=80", "limit=40&chars=2000"]) {
    platform.responses[`GET /projects/ada/sessions/run/transcript?${query}`] = { available: true, messages };
  }
  platform.responses["DELETE /projects/ada/triggers/brief"] = {};
  await callRoute("GET", "routines");
  expect((await callRoute("DELETE", "routines/ada:brief")).status).toBe(200);
  const statuses = () =>
    frames.flatMap((frame) =>
      frame.kind === "routine.run" && frame.run.routineId === "ada:brief" ? frame.run.status : [],
    );
  await vi.advanceTimersByTimeAsync(6000);
  expect(statuses()).toEqual([]);
  messages.push({ role: "assistant", created: runAt, completed: runAt });
  await vi.advanceTimersByTimeAsync(6000);
  expect(statuses()).toEqual(["completed"]);
});

test("a failure stays in the run logs when the next run succeeds", async () => {
  const stored = new Map<string, string>();
  const getItem = (key: string) => stored.get(key) ?? null;
  vi.stubGlobal("localStorage", { getItem, setItem: (key: string, text: string) => stored.set(key, text) });
  const run = { ...trigger, slug: "history", session_id: "run" };
  triggers = [{ ...run, last_fired_at: runAt, last_status: "failed", last_error: "Out of tea" }];
  const [failed] = (await callRoute("GET", "routines")).runs;
  triggers = [{ ...run, last_fired_at: "2026-05-05T09:00:00.000Z", last_status: "completed" }];
  expect((await callRoute("GET", "routines")).runs).toEqual([expect.objectContaining({ status: "completed" }), failed]);
  expect(failed).toMatchObject({ status: "failed", error: "Out of tea", threadId: "run" });
  await callRoute("POST", `routine-runs/${failed.id}/seen`);
  expect((await callRoute("GET", "routines")).runs[1]).toEqual({ ...failed, seenAt: expect.any(Number) });
});

test("a run keeps its instructions and its answer if the routine's instructions are edited afterwards", async () => {
  const stored = new Map<string, string>();
  const getItem = (key: string) => stored.get(key) ?? null;
  vi.stubGlobal("localStorage", { getItem, setItem: (key: string, text: string) => stored.set(key, text) });
  const run = { ...trigger, slug: "edited", session_mode: "pinned", session_id: "edited", last_status: "completed" };
  const milkAt = "2026-05-05T09:00:00.000Z";
  const long = "say: Tea with ".padEnd(900, "milk and ");
  const transcript = "GET /projects/ada/sessions/edited/transcript?limit=40&chars=2000";
  platform.responses[transcript] = 502; // the answers are read after the edit
  const listRuns = async (changes: object) => {
    triggers = [{ ...run, ...changes }];
    return (await callRoute("GET", "routines")).runs;
  };
  await listRuns({ last_fired_at: runAt });
  expect(await listRuns({ last_fired_at: runAt, prompt_template: long })).toMatchObject([{ prompt: "say: Tea" }]);
  await listRuns({ last_fired_at: milkAt, prompt_template: long });
  platform.responses[transcript] = {
    messages: [
      { role: "user", created: runAt, text: "say: Tea" },
      { role: "assistant", created: runAt, completed: runAt, text: "Tea" },
      { role: "user", created: milkAt, text: long },
      { role: "assistant", created: milkAt, completed: milkAt, text: "Tea with milk" },
    ],
  };
  await callRoute("POST", "routine-runs/outputs");
  expect(await listRuns({ last_fired_at: milkAt, prompt_template: long })).toMatchObject([
    { prompt: long, output: "Tea with milk" },
    { prompt: "say: Tea", output: "Tea" },
  ]);
});

test.each([
  { mode: "fresh", slug: "own-threads", threads: ["wed", "thu", "fri", "sat", "sun"] },
  { mode: "pinned", slug: "one-thread", threads: ["one", "one", "one", "one", "one"] },
])("runs that took place while the app was closed are in the run logs ($mode)", async ({ mode, slug, threads }) => {
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", new EventTarget());
  const stored = new Map<string, string>();
  const getItem = (key: string) => stored.get(key) ?? null;
  vi.stubGlobal("localStorage", { getItem, setItem: (key: string, text: string) => stored.set(key, text) });
  const startOf = (index: number) => `2026-05-1${index}T09:00:00.500Z`;
  const messagesOf = (index: number) => {
    const [created, completed] = [startOf(index), startOf(index).replace("00.500", "05.000")];
    const error = { name: "Failed", message: "Out of tea" };
    return [
      { role: "user", created, text: index === 0 ? "say: Milk" : "say: Tea" }, // edited after the first run
      { role: "assistant", created, completed, text: "Tea", ...(index === 1 && { error }) },
    ];
  };
  for (const thread of threads) {
    const messages = threads.flatMap((id, index) => (id === thread ? messagesOf(index) : []));
    for (const limit of [40, 200]) {
      const path = `GET /projects/ada/sessions/${thread}/transcript?limit=${limit}&chars=2000`;
      platform.responses[path] = { available: true, messages };
    }
  }
  // The network may change again shortly after this computer has woken.
  const path = "GET /projects/ada/sessions/one/transcript?limit=200&chars=2000";
  const transcript = platform.responses[path];
  platform.responses[path] = () => {
    platform.responses[path] = transcript;
    return 502;
  };
  const sessions = threads.map((session_id, index) => {
    return { session_id, created_at: startOf(index), metadata: { trigger_slug: slug } };
  });
  Object.assign(findBot("ada") ?? {}, { sessions: mode === "fresh" ? sessions.toReversed() : [{ session_id: "one" }] });
  const listRuns = async (lastIndex: number) => {
    const last = { session_id: threads[lastIndex], last_fired_at: startOf(lastIndex), last_status: "completed" };
    triggers = [{ ...trigger, slug, timezone: "UTC", session_mode: mode, ...last }];
    return (await callRoute("GET", "routines")).runs.map((run: RoutineRun) => [run.threadId, run.status, run.error]);
  };

  expect(await listRuns(0)).toEqual([[threads[0], "completed", undefined]]);
  const stop = followRuns();
  await expect
    .poll(() => listRuns(3), { timeout: 3000 })
    .toEqual([
      [threads[3], "completed", undefined],
      [threads[2], "completed", undefined],
      [threads[1], "failed", "Out of tea"],
      [threads[0], "completed", undefined],
    ]);
  const countReads = (limit = 200) => platform.requests.filter((request) => request.includes(`limit=${limit}`)).length;
  expect(countReads(40)).toBe(2); // for the first and the last run, but not again for those in between
  const reads = countReads();
  expect(await listRuns(4)).toHaveLength(5);
  await vi.dynamicImportSettled();
  expect(countReads()).toBe(reads); // no run was missed since the last one
  stop();
});

test("neither a prompt that the user has tried before nor a run that had to wait is added as a missed run", async () => {
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", new EventTarget());
  const stored = new Map<string, string>();
  const getItem = (key: string) => stored.get(key) ?? null;
  vi.stubGlobal("localStorage", { getItem, setItem: (key: string, text: string) => stored.set(key, text) });
  const at = (time: string) => `2026-05-04T${time}.000Z`;
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse(at("10:45:00")) });
  vi.mocked(lastOpenTime).mockReturnValue(Date.parse(at("08:10:00")));
  onTestFinished(() => {
    vi.useRealTimers();
    vi.mocked(lastOpenTime).mockReset();
  });
  // The bot was busy in this thread when the first run was due.
  const messages = ["10:30:00", "11:20:00"].flatMap((time) => [
    { role: "user", created: at(time), text: "say: Tea" },
    { role: "assistant", created: at(time), completed: at(time), text: "Tea" },
  ]);
  platform.responses["GET /projects/ada/sessions/busy/transcript?limit=200&chars=2000"] = { available: true, messages };
  Object.assign(findBot("ada") ?? {}, { sessions: [{ session_id: "busy" }] });
  const often = { ...trigger, slug: "often", cron: "*/15 * * * *", session_mode: "pinned", session_id: "busy" };
  const listRuns = async (lastRun: object) => {
    triggers = [{ ...often, ...lastRun }];
    await callRoute("GET", "routines");
    await vi.dynamicImportSettled();
    await new Promise((resolve) => setTimeout(resolve, 50));
    return (await callRoute("GET", "routines")).runs.map(({ scheduledFor }: RoutineRun) => scheduledFor);
  };
  const stop = followRuns();
  expect(await listRuns({})).toEqual([]);
  const starts: number[] = [];
  for (const last_fired_at of [at("11:00:00"), at("11:21:00")]) {
    starts.unshift(Date.parse(last_fired_at));
    vi.setSystemTime(Date.parse(last_fired_at) + 10_000);
    expect(await listRuns({ last_fired_at, last_status: "completed" })).toEqual(starts);
  }
  stop();
});

test.each(["run-1", "run-2"])("a run that ends as the next one starts (in %s) stays in the run logs", async (next) => {
  const stored = new Map<string, string>();
  const getItem = (key: string) => stored.get(key) ?? null;
  vi.stubGlobal("localStorage", { getItem, setItem: (key: string, text: string) => stored.set(key, text) });
  const nextAt = "2026-05-04T09:05:00.000Z";
  const reply = { role: "assistant", created: runAt, completed: runAt, error: { name: "Failed" } };
  const messages: object[] = [];
  for (const [thread, limit] of [
    ["run-1", 2],
    ["run-1", 20],
    ["run-2", 2],
  ] as const) {
    platform.responses[`GET /projects/ada/sessions/${thread}/transcript?limit=${limit}&chars=80`] = () => ({
      available: true,
      messages: thread === "run-1" ? messages : [],
    });
  }
  const busy = { ...trigger, slug: `busy-${next}`, last_status: "fired" };
  triggers = [{ ...busy, session_id: "run-1", last_fired_at: runAt }];
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ status: "running" }]);
  messages.push(reply, ...(next === "run-1" ? [{ role: "user", created: nextAt }] : []));
  triggers = [{ ...busy, session_id: next, last_fired_at: nextAt }];
  await callRoute("GET", "routines");
  const readStatuses = async () =>
    (await callRoute("GET", "routines")).runs.map(({ status }: { status: string }) => status);
  await expect.poll(readStatuses).toEqual(["running", "failed"]);
  triggers = [{ ...busy, session_id: next, last_fired_at: nextAt, last_status: "completed" }];
  expect(await readStatuses()).toEqual(["completed", "failed"]);
});

test("an unreachable bot keeps its routines, and only a complete failure is an error", async () => {
  await callRoute("GET", "routines");
  platform.responses["GET /projects/ada/triggers"] = 503;
  expect((await callRoute("GET", "routines")).routines).toMatchObject([{ id: "ada:tea" }]);
  expect(frames).toEqual([]);
  platform.responses["GET /projects/bea/triggers"] = 503;
  expect((await callRoute("GET", "routines")).status).toBe(503);
});

test("a bot that fails beside others at the first load gets its routines soon after", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  setBots([...listBots(), createBotRecord({ project_id: "cleo", name: "cleo" })]);
  platform.responses["GET /projects/cleo/triggers"] = 503;
  expect((await callRoute("GET", "routines")).routines).toHaveLength(1);
  platform.responses["GET /projects/cleo/triggers"] = [trigger];
  await vi.advanceTimersByTimeAsync(5000);
  await vi.waitFor(() => expect(frames).toMatchObject([{ kind: "routine", routine: { id: "cleo:tea" } }]));
});

test("starts one run at a time", async () => {
  platform.responses["POST /projects/ada/triggers/tea/fire"] = () => {
    triggers = [{ ...trigger, last_status: "running", last_fired_at: runAt, session_id: "run" }];
    return { session_id: "run" };
  };
  const [{ run }, second] = await Promise.all([1, 2].map(() => callRoute("POST", "routines/ada:tea/run")));
  expect(second?.status).toBe(409);
  expect(run).toMatchObject({ status: "running", manual: true, threadId: "run" });
  expect((await callRoute("POST", "routines/ada:tea/run")).status).toBe(409);
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ id: run.id, triggerSource: "manual" }]);
});

test.each([
  { session_mode: "fresh", trigger_source: "manual", source: "manual" },
  { session_mode: "fresh", trigger_source: "schedule", source: "schedule" },
  // The trigger is unknown if all runs share one thread, or if only a colleague may read the run's thread.
  { session_mode: "pinned", trigger_source: "manual", source: "schedule" },
  { session_mode: "pinned", startedAt: "2026-05-04T09:12:00.000Z", source: undefined },
  { session_mode: "fresh", session_id: "a colleague's", startedAt: "2026-05-04T09:12:00.000Z", source: undefined },
])("says what started a run on another device only if that is known: %o", async ({ source, ...run }) => {
  const bot = findBot("ada") ?? expect.fail();
  const metadata = { trigger_source: run.trigger_source };
  bot.sessions = [{ session_id: "run", metadata } as unknown as (typeof bot.sessions)[number]];
  triggers = [{ ...trigger, slug: "elsewhere", session_id: "run", last_fired_at: run.startedAt ?? runAt, ...run }];
  expect((await callRoute("GET", "routines")).runs[0]).toMatchObject({ manual: source === "manual" });
  expect((await callRoute("GET", "routines")).runs[0].triggerSource).toBe(source);
});

test("routines and webhooks that load at the same time share one request for each bot", async () => {
  await Promise.all([callRoute("GET", "routines"), callRoute("GET", "webhooks")]);
  expect(platform.requests).toEqual(["GET /projects/ada/triggers", "GET /projects/bea/triggers"]);
});

test.each([
  { hasStarted: true, status: 200 },
  { hasStarted: false, status: 502 },
])("a run whose response was lost counts as started if it did ($hasStarted)", async ({ hasStarted, status }) => {
  platform.responses["POST /projects/ada/triggers/tea/fire"] = () => {
    if (hasStarted) triggers = [{ ...trigger, last_status: "fired", last_fired_at: runAt, session_id: "run" }];
    return 502;
  };
  const { run, ...response } = await callRoute("POST", "routines/ada:tea/run");
  expect(response.status).toBe(status);
  expect(run?.threadId).toBe(hasStarted ? "run" : undefined);
});

test("a completed run shows the answer to its own prompt, in a thread that is used before and after it", async () => {
  triggers = [{ ...trigger, slug: "report", session_id: "run", last_fired_at: runAt, last_status: "completed" }];
  const messageAt = (role: string, minute: number, text: string) => ({
    role,
    created: `2026-05-04T09:0${minute}:00Z`,
    text,
  });
  platform.responses["GET /projects/ada/sessions/run/transcript?limit=40&chars=2000"] = {
    messages: [
      { role: "user", created: "2026-05-03T09:00:00Z", text: "Hello" },
      { role: "assistant", created: "2026-05-03T09:00:01Z", text: "Hi" },
      messageAt("user", 0, "say: Tea"),
      messageAt("assistant", 1, "**Tea** is ready"),
      messageAt("user", 2, "Thanks"),
      messageAt("assistant", 3, "You are welcome"),
    ],
  };
  await callRoute("GET", "routines");
  await callRoute("POST", "routine-runs/outputs");
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ status: "completed", output: "Tea is ready" }]);
});

test("a completed run shows its answer while its computer sleeps", async () => {
  triggers = [{ ...trigger, slug: "nightly", session_id: "night", last_fired_at: runAt, last_status: "completed" }];
  const messageAt = (id: string, role: string, content: string) => ({
    info: { id, role, time: { created: Date.parse(runAt) + Number(id), completed: Date.parse(runAt) + Number(id) } },
    parts: [{ id: `${id}-text`, messageID: id, type: "text", text: content }],
  });
  const path = "GET /projects/ada/sessions/night/transcript";
  const compact = { available: false, reason: "session is stopped", messages: [] };
  platform.responses[`${path}?limit=40&chars=2000`] = compact;
  platform.responses[`${path}?shape=sync&history=true&limit=40`] = {
    available: true,
    source: "mirror",
    messages: [messageAt("1", "user", "say: Tea"), messageAt("2", "assistant", "Tea is ready")],
  };
  await callRoute("GET", "routines");
  await callRoute("POST", "routine-runs/outputs");
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ output: "Tea is ready" }]);
});

test("a colleague's run can't be stopped, and is not shown as cancelled", async () => {
  triggers = [{ ...trigger, slug: "theirs", session_id: "theirs", last_fired_at: runAt, last_status: "running" }];
  platform.responses["GET /projects/ada/sessions"] = [];
  const [run] = (await callRoute("GET", "routines")).runs;
  expect((await callRoute("POST", `routine-runs/${run.id}/cancel`, { threadId: "theirs", run })).status).toBe(403);
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ status: "running" }]);
});

test("a run that waits for another one in its thread can't be stopped until it has begun", async () => {
  const run = { ...trigger, session_id: "busy", last_status: "running" };
  triggers = [
    { ...run, slug: "first", name: "First", last_fired_at: runAt },
    { ...run, slug: "second", last_fired_at: new Date(Date.parse(runAt) + 1).toISOString() },
  ];
  platform.responses["GET /projects/ada/sessions"] = [{ session_id: "busy" }];
  const [, waiting] = (await callRoute("GET", "routines")).runs;
  const stop = () => callRoute("POST", `routine-runs/${waiting.id}/cancel`, { threadId: "busy", run: waiting });
  expect(await stop()).toMatchObject({ status: 409, error: expect.stringContaining("First") });
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ status: "running" }, { status: "running" }]);

  const info = { id: "msg_1", sessionID: "busy", role: "user" as const, time: { created: Date.parse(runAt) + 2 } };
  const text = { id: "text", messageID: "msg_1", sessionID: "busy", type: "text" as const, text: "say: Tea" };
  liveRecordFor(findBot("ada") as BotRecord, "busy").conversation.mergeRuntimeMessages([{ info, parts: [text] }]);
  expect(await stop()).toMatchObject({ status: 200, run: { status: "cancelled" } });
});

test("a run that waits for the user's own task in its thread can't be stopped, because that would end the task", async () => {
  triggers = [{ ...trigger, slug: "task", session_id: "shared-task", last_status: "running", last_fired_at: runAt }];
  platform.responses["GET /projects/ada/sessions"] = [{ session_id: "shared-task" }];
  const [run] = (await callRoute("GET", "routines")).runs;
  const live = liveRecordFor(findBot("ada") as BotRecord, "shared-task");
  const addPrompt = (id: string, text: string, delay: number) => {
    const time = { created: Date.parse(runAt) + delay };
    const part = { id: `${id}-text`, messageID: id, sessionID: "shared-task", type: "text" as const, text };
    live.conversation.mergeRuntimeMessages([
      { info: { id, sessionID: "shared-task", role: "user", time }, parts: [part] },
    ]);
  };
  const stop = () => callRoute("POST", `routine-runs/${run.id}/cancel`, { threadId: "shared-task", run });
  addPrompt("msg_1", "Write the report", -5000);
  beginTurn(live);
  expect(await stop()).toMatchObject({ status: 409, error: expect.stringContaining("your task") });
  addPrompt("msg_2", "Add the totals", 5);
  live.conversation.matchSentWithEcho("sent on this page", "msg_2", true);
  expect(await stop()).toMatchObject({ status: 409, error: expect.stringContaining("your task") });
  addPrompt("msg_3", "say: Old tea", 10); // the routine's instructions have been edited since
  expect(await stop()).toMatchObject({ status: 200, run: { status: "cancelled" } });
});

test("runs in one thread at the same time show their own answers, also if the user writes before or meanwhile", async () => {
  const run = { ...trigger, session_id: "shared", last_fired_at: runAt, last_status: "completed" };
  triggers = [
    { ...run, slug: "shared-tea" },
    { ...run, slug: "shared-milk", prompt_template: "say: Milk" },
  ];
  const messageAt = (role: string, second: number, text: string, isLast = false) => {
    const created = `2026-05-04T09:00:0${second}.000Z`;
    return { role, created, completed: isLast ? created : null, text };
  };
  platform.responses["GET /projects/ada/sessions/shared/transcript?limit=40&chars=2000"] = {
    messages: [
      messageAt("user", 0, "Hurry up"),
      messageAt("assistant", 1, "Done", true),
      messageAt("user", 2, "say: Tea"),
      messageAt("assistant", 3, "Tea is ready", true),
      messageAt("user", 4, "say: Milk"),
      messageAt("assistant", 5, ""),
      messageAt("user", 6, "Thanks"),
      messageAt("assistant", 7, "Milk is ready"),
      messageAt("assistant", 8, "You are welcome", true),
    ],
  };
  await callRoute("GET", "routines");
  await callRoute("POST", "routine-runs/outputs");
  expect((await callRoute("GET", "routines")).runs).toMatchObject([
    { output: "Tea is ready" },
    { output: "Milk is ready" },
  ]);
});

test("an old run in a long thread shows its own answer, not that to a later run", async () => {
  triggers = [{ ...trigger, slug: "long", session_id: "results", last_fired_at: runAt, last_status: "completed" }];
  const messageAt = (role: string, day: number, text: string) => ({
    role,
    created: new Date(Date.parse(runAt) + day * 86_400_000).toISOString(),
    text,
  });
  const messages = [messageAt("user", 0, "say: Tea"), messageAt("assistant", 0, "Tea is ready")];
  for (let day = 1; day <= 30; day++) {
    messages.push(messageAt("user", day, "say: Tea"), messageAt("assistant", day, "Making"));
    messages.push(messageAt("assistant", day, "No tea left"));
  }
  for (const limit of [40, 200]) {
    platform.responses[`GET /projects/ada/sessions/results/transcript?limit=${limit}&chars=2000`] = {
      messages: messages.slice(-limit),
    };
  }
  await callRoute("GET", "routines");
  await callRoute("POST", "routine-runs/outputs");
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ output: "Tea is ready" }]);
});

test("the output of a run that is not among the newest loads when it is requested", async () => {
  triggers = Array.from({ length: 300 }, (_, day) => {
    const last_fired_at = new Date(Date.parse(runAt) + day * 86_400_000).toISOString();
    return { ...trigger, slug: `daily-${day}`, session_id: `day-${day}`, last_fired_at, last_status: "completed" };
  });
  platform.responses["GET /projects/ada/sessions/day-0/transcript?limit=40&chars=2000"] = {
    messages: [
      { role: "user", created: runAt, text: "say: Tea" },
      { role: "assistant", created: runAt, text: "Tea ".repeat(500) }, // the platform cuts longer answers here
    ],
  };
  const oldestRun = async () =>
    (await callRoute("GET", "routines")).runs.find(({ threadId }: { threadId: string }) => threadId === "day-0");
  const { id } = await oldestRun();
  await callRoute("POST", "routine-runs/outputs");
  expect(await oldestRun()).not.toHaveProperty("output");
  await callRoute("POST", "routine-runs/outputs", { runIds: [id] });
  expect((await oldestRun()).output).toMatch(/^Tea .* Tea …$/);
});

test("a run in a colleague's thread says that its output can't be read", async () => {
  triggers = [{ ...trigger, slug: "private", session_id: "hers", last_fired_at: runAt, last_status: "completed" }];
  await callRoute("GET", "routines");
  await callRoute("POST", "routine-runs/outputs");
  expect((await callRoute("GET", "routines")).runs).toMatchObject([{ isOutputUnavailable: true }]);
});

test("lists and creates webhooks", async () => {
  const url = "https://platform.example/hooks/key";
  expect((await callRoute("POST", "webhooks", { botId: "ada", name: "Builds" })).webhook.name).toBe("Builds");
  triggers = [{ ...trigger, type: "webhook", webhook_url: url }];
  const { webhooks, ingress } = await callRoute("GET", "webhooks");
  expect([webhooks[0].endpointId, ingress.baseUrl]).toEqual([url, "https://platform.example/hooks"]);
  expect((await callRoute("POST", "webhooks/ada:tea/rotate")).status).toBe(409);
});
