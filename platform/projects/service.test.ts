import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { RuntimeMessage } from "@shared/runtime/messages";
import { Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { afterAll, expect, test, vi } from "vitest";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import type { Agents } from "../agent/agents";
import type { ConversationOptions } from "../agent/settings";
import { openAuditTrail } from "../audit/audit-trail";
import type { Computer, ComputerState, Computers } from "../computer/computer";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { openSkillLibraries } from "../skills/skill-library";
import { openLedger } from "../usage/ledger";
import { openWorkspaces } from "../workspace/workspaces";
import { openProjects } from "./service";

const folder = mkdtempSync(join(tmpdir(), "projects-"));
afterAll(() => rmSync(folder, { recursive: true }));

interface StandInComputer {
  readonly computer: Computer;
  state: ComputerState;
}

/** Fake computers that finish waking only when the test calls `wakeAll`. */
function standInComputers(): Computers & { wakeAll(): void; refuse: boolean } {
  const made = new Map<string, StandInComputer>();
  let wakeAll = () => {};
  const awake = new Promise<void>((resolve) => {
    wakeAll = resolve;
  });
  const service = {
    refuse: false,
    create(ownerId: string): Computer {
      const id = `c${made.size + 1}`;
      const entry: StandInComputer = {
        state: "asleep",
        computer: {
          id,
          ownerId,
          get state() {
            return entry.state;
          },
          async wake() {
            if (service.refuse) throw new Error("The computer has no disk left");
            if (entry.state === "running") return;
            entry.state = "waking";
            await awake;
            entry.state = "running";
          },
          async sleep() {
            entry.state = "asleep";
          },
          run: () => Promise.reject(new Error("not here")),
          files: {} as Computer["files"],
        },
      };
      made.set(id, entry);
      return entry.computer;
    },
    byId: (id: string) => made.get(id)?.computer,
    remove: async (id: string) => void made.delete(id),
    wakeAll,
  };
  return service;
}

function standInAgents() {
  const conversations = new Map<string, ConversationOptions>();
  const prompts: { readonly sessionID: string; readonly text: string }[] = [];
  const history: RuntimeMessage[] = [];
  const agents: Agents = {
    open(sessionID = `ses_${conversations.size + 1}`, conversation) {
      conversations.set(sessionID, conversation);
      return sessionID;
    },
    prompt(sessionID, text) {
      if (!conversations.has(sessionID)) throw new Error("The thread was deleted");
      prompts.push({ sessionID, text });
    },
    promptAndWait: async () => [],
    abort: async () => {},
    abortMessage: async () => false,
    isAsking: () => false,
    isWorking: () => false,
    whenIdle: async () => undefined,
    history: () => history,
    async remove(sessionID) {
      conversations.delete(sessionID);
    },
    handleRequest: () => new Response(),
    async stop() {},
  };
  return { agents, conversations, prompts, history };
}

let platforms = 0;

function startPlatform(records = join(folder, String(platforms++)), isSharedInRoom = () => false) {
  const computers = standInComputers();
  const standIn = standInAgents();
  const platform = { records: (name, schema) => openCollection(records, name, schema) } as Platform;
  const { api, unattended } = openProjects(
    platform,
    computers,
    standIn.agents,
    {
      ledger: openLedger(platform.records),
      audit: openAuditTrail(platform.records),
      push: { notify() {} },
      workspaces: openWorkspaces({ ...platform, folder }),
      skillLibraryOf: openSkillLibraries(platform.records),
      botRoutines: () => ({ list: () => [], create: () => ({ slug: "" }), remove: () => undefined }),
      botConnectors: () => ({ call: async () => ({}), connectionPage: () => "" }),
      deployFolder: async () => "",
      isSharedInRoom,
      eraseBot: async () => {},
      templateOf: () => ({ files: { "notes.md": "Steep it" } }),
      installItem: () => Promise.reject(new Error("not here")),
    },
    { byId: (userId) => ({ userId }) as User },
  );
  const app = new Hono<SignedIn>();
  app.use(async (context, next) => {
    const userId = context.req.header("authorization") ?? "ada";
    context.set("user", { userId, email: `${userId}@orvane.local`, account: { name: userId } } as User);
    await next();
  });
  app.onError((error, context) =>
    context.json({ message: error.message }, error instanceof HTTPException ? error.status : 500),
  );
  if (api) app.route("/", api);
  const call = async (method: string, path: string, body?: object, user = "ada") => {
    const response = await app.request(path, {
      method,
      headers: { authorization: user, "content-type": "application/json" },
      ...(body && { body: JSON.stringify(body) }),
    });
    return { status: response.status, body: await response.json() };
  };
  const firstBot = async () => `/projects/${(await call("GET", "/projects")).body[0].project_id}`;
  return { ...standIn, computers, records, call, firstBot, unattended };
}

test("a new user gets the starter bots once, and cannot access another user's bots", async () => {
  const { call } = startPlatform();
  const { body: bots } = await call("GET", "/projects");
  expect(bots.length).toBeGreaterThan(0);
  for (const bot of bots) expect((await call("DELETE", `/projects/${bot.project_id}`)).status).toBe(200);
  expect((await call("GET", "/projects")).body).toEqual([]);

  await call("POST", "/projects/provision", { name: "Created before the list is read" }, "eve");
  const { body: others } = await call("GET", "/projects", undefined, "eve");
  expect(others).toHaveLength(bots.length + 1);
  const path = `/projects/${others[0].project_id}`;
  expect((await call("GET", `${path}/agents/general/config`)).status).toBe(404);
  expect((await call("PATCH", path, { name: "Mine" })).status).toBe(404);
  expect((await call("POST", `${path}/sessions`, {})).status).toBe(404);
});

test("a bot's instructions are stored verbatim and survive other changes", async () => {
  const { call, records } = startPlatform();
  const { body: bot } = await call("POST", "/projects/provision", { name: " Scout ", seed_starter: true });
  const path = `/projects/${bot.project_id}`;
  const { body: detail } = await call("GET", `${path}/detail`);
  const config = `${path}/agents/${detail.config.open_code_default_agent}/config`;
  const prompt = "\n<!-- kept -->\r\n  Ünïcode ✨ \n\n";
  await call("PUT", config, { opencode: { prompt, description: "Scouts" } });
  await call("PUT", config, { opencode: { model: "zendrel/lighthouse" } });
  await call("PUT", config, { skills: ["notes"] });
  await call("PATCH", path, { name: "Ranger" });

  const restarted = startPlatform(records);
  const { body } = await restarted.call("GET", config);
  expect(body.block.opencode).toEqual({ prompt, description: "Scouts", model: "zendrel/lighthouse" });
  expect(body.block.skills).toEqual(["notes"]);
  expect((await restarted.call("GET", path)).body).toMatchObject({ name: "Ranger", status: "active" });
});

test("a bot sees the instructions that its user edits during a turn", async () => {
  const { call, firstBot, conversations } = startPlatform();
  const bot = await firstBot();
  await call("POST", `${bot}/sessions`, {});
  const [conversation] = conversations.values();
  const settings = conversation?.settings();
  await call("PUT", `${bot}/agents/general/config`, { opencode: { prompt: "Be brief.", description: "Counts" } });
  expect(settings).toMatchObject({ instructions: "Be brief.", blurb: "Counts" });
});

test("a session starts by itself, reports its stage, and delivers the initial prompt once", async () => {
  const { call, firstBot, computers, prompts, conversations } = startPlatform();
  const bot = await firstBot();
  const { body: session } = await call("POST", `${bot}/sessions`, { initial_prompt: "Set it up" });
  const path = `${bot}/sessions/${session.session_id}`;
  expect(session.status).toBe("provisioning");
  expect((await call("POST", `${path}/start?wait_ms=10`, {})).body).toMatchObject({
    stage: "starting",
    retriable: true,
  });
  expect((await call("GET", path)).body.status).toBe("provisioning");
  expect(prompts).toEqual([]);

  const waiting = [1, 2].map(() => call("POST", `${path}/start?wait_ms=5000`, {}));
  computers.wakeAll();
  const [first, second] = await Promise.all(waiting);
  expect(first?.body).toMatchObject({ stage: "ready", sandbox: { external_id: "c1" } });
  expect(second?.body).toEqual(first?.body);
  expect(prompts).toEqual([{ sessionID: first?.body.opencode_session_id, text: "Set it up" }]);

  await call("POST", `${path}/stop`, {});
  expect((await call("GET", path)).body.status).toBe("stopped");
  expect((await call("POST", `${path}/start?wait_ms=5000`, {})).body).toEqual(first?.body);
  expect(conversations.size).toBe(1);
});

test("a failed start reports its reason and can be retried", async () => {
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  const { call, firstBot, computers } = startPlatform();
  computers.refuse = true;
  const bot = await firstBot();
  const { body: session } = await call("POST", `${bot}/sessions`, {});
  const path = `${bot}/sessions/${session.session_id}`;
  const { body: start } = await call("POST", `${path}/start?wait_ms=1000`, {});
  expect(start).toMatchObject({ stage: "failed", reason: "The computer has no disk left" });
  expect((await call("GET", path)).body.status).toBe("failed");
  computers.refuse = false;
  computers.wakeAll();
  expect((await call("POST", `${path}/start?wait_ms=1000`, {})).body.stage).toBe("ready");
  error.mockRestore();
});

test("an undeclared agent is rejected with the message that clients match on", async () => {
  const { call, firstBot } = startPlatform();
  const refusal = await call("POST", `${await firstBot()}/sessions`, { agent_name: "ghost" });
  expect(refusal.status).toBe(404);
  expect(refusal.body.message).toContain("not declared");
});

test("a warm session is hidden until it is claimed, and can be claimed only once", async () => {
  const { call, firstBot } = startPlatform();
  const sessions = `${await firstBot()}/sessions`;
  const { body: warm } = await call("POST", `${sessions}/warm`, {});
  const session_id = warm.session.session_id;
  expect(warm.reused).toBe(false);
  expect((await call("POST", `${sessions}/warm`, {})).body).toMatchObject({ reused: true, session: { session_id } });
  expect((await call("GET", sessions)).body).toEqual([]);

  const claims = await Promise.all([1, 2].map(() => call("POST", `${sessions}/warm/claim`, { session_id })));
  expect(claims.map(({ status }) => status)).toEqual([200, 409]);
  expect((await call("GET", sessions)).body).toMatchObject([{ session_id }]);
  const { body: next } = await call("POST", `${sessions}/warm`, { exclude_session_id: session_id });
  expect(next.session.session_id).not.toBe(session_id);
});

test("the title comes from the agent, the custom name from the user, and metadata is merged", async () => {
  const { call, firstBot, conversations } = startPlatform();
  const sessions = `${await firstBot()}/sessions`;
  const { body: session } = await call("POST", sessions, { metadata: { kind: "template-setup" } });
  const path = `${sessions}/${session.session_id}`;
  const [conversation] = conversations.values();
  conversation?.onTitle("Harvest plans");
  await call("PATCH", path, { metadata: { execution: { target: "cloud" } } });
  expect((await call("GET", path)).body).toMatchObject({ name: "Harvest plans", custom_name: null });
  await call("PATCH", path, { name: "Apples" });
  expect((await call("GET", sessions)).body).toMatchObject([
    {
      name: "Harvest plans",
      custom_name: "Apples",
      metadata: { kind: "template-setup", execution: { target: "cloud" } },
    },
  ]);
});

test("handing work to another bot starts a session with that prompt", async () => {
  const { call, firstBot, computers, conversations, prompts } = startPlatform();
  await call("POST", `${await firstBot()}/sessions`, {});
  computers.wakeAll();
  const [conversation] = conversations.values();
  const [colleague] = conversation?.settings().colleagues ?? [];
  await colleague?.handOver("Count the apples");
  await vi.waitFor(() => expect(prompts).toEqual([{ sessionID: "ses_2", text: "Count the apples" }]));
});

test("a thread in a room with other people is marked, and its bot does not change the owner's skill library", async () => {
  let isShared = false;
  const { call, firstBot, conversations } = startPlatform(undefined, () => isShared);
  await call("POST", `${await firstBot()}/sessions`, {});
  const [conversation] = conversations.values();
  const library = conversation?.settings().skillLibrary;
  const skill = { name: "tea", body: "Use black tea.", savedBy: "agent" } as const;
  library?.save(skill);
  const metadataOfThread = async () => (await call("GET", `${await firstBot()}/sessions`)).body[0].metadata;
  expect(await metadataOfThread()).toEqual({});
  isShared = true;
  expect(await metadataOfThread()).toEqual({ cloud_room: true });
  expect(() => library?.save({ ...skill, body: "Use green tea." })).toThrow("can't save a skill");
  expect(() => library?.remove("tea")).toThrow("can't delete a skill");
  expect(library?.latest()).toMatchObject([skill]);
  isShared = false;
  library?.remove("tea");
  expect(library?.latest()).toEqual([]);
});

test("deleting a bot deletes its conversations, computers and memory", async () => {
  const { call, computers, conversations, records } = startPlatform();
  const { body: bot } = await call("POST", "/projects/provision", { source_item_id: "tea" });
  const memory = () => openCollection(records, "bot-files", z.unknown()).values();
  await call("POST", `/projects/${bot.project_id}/sessions`, {});
  expect([conversations.size, memory().length, computers.byId("c1")?.id]).toEqual([1, 1, "c1"]);
  await call("DELETE", `/projects/${bot.project_id}`);
  expect([conversations.size, memory().length, computers.byId("c1")]).toEqual([0, 0, undefined]);
});

test("an unattended run fails if its thread or its bot is deleted before the prompt", async () => {
  const { agents, call, conversations, firstBot, computers, prompts, unattended } = startPlatform();
  computers.wakeAll();
  const bot = await firstBot();
  const newThread = async () => (await call("POST", `${bot}/sessions`, {})).body.session_id;
  const run = (sessionId: string) => unattended.run({ sessionId, messageId: "msg_1", prompt: "Count the apples" });
  const failure = { status: "failed", error: "The thread was deleted" };

  // Simulate the deletion of the thread during the run, which deletes the conversation first and so ends the turn.
  vi.spyOn(agents, "whenIdle").mockImplementationOnce(agents.remove);
  expect(await run(await newThread())).toEqual(failure);

  // Simulate a run that waits for the current turn, which the deletion of the thread ends.
  const { remove } = agents;
  const deleted = await newThread();
  const spy = vi.spyOn(agents, "remove").mockImplementationOnce(async (sessionID) => {
    await remove(sessionID);
    expect((await run(deleted)).status).toBe("failed");
    expect(conversations.has(sessionID)).toBe(false);
  });
  expect((await call("DELETE", `${bot}/sessions/${deleted}`)).status).toBe(200);
  expect(spy).toHaveBeenCalled();

  const waiting = await newThread();
  await call("DELETE", bot);
  expect(await run(waiting)).toEqual(failure);
  expect(prompts).toEqual([]);
});

test("of two unattended runs in the same thread, each gets a turn of its own", async () => {
  const { agents, call, computers, firstBot, prompts, unattended } = startPlatform();
  computers.wakeAll();
  const sessionId = (await call("POST", `${await firstBot()}/sessions`, {})).body.session_id;
  let ended = 0;
  vi.spyOn(agents, "isWorking").mockImplementation(() => prompts.length > ended);
  vi.spyOn(agents, "whenIdle").mockImplementation(async () => {
    while (prompts.length > ended) await new Promise(setImmediate);
  });
  const runs = ["Tea", "Milk"].map((prompt) => unattended.run({ sessionId, messageId: prompt, prompt }));
  for (const started of [1, 2]) {
    await vi.waitFor(() => expect(prompts).toHaveLength(started));
    ended = started;
  }
  await Promise.all(runs);
});

test("a thread whose deletion was interrupted does not come back, and a restart deletes the rest", async () => {
  const { agents, call, firstBot, records } = startPlatform();
  const sessions = `${await firstBot()}/sessions`;
  const thread = `${sessions}/${(await call("POST", sessions, { name: "Apples" })).body.session_id}`;
  const isListed = async (request: typeof call) => (await request("GET", sessions)).body.length > 0;
  expect(await isListed(call)).toBe(true);
  vi.spyOn(agents, "remove").mockReturnValueOnce(new Promise(() => {}));
  void call("DELETE", thread);
  await vi.waitFor(() => expect(agents.remove).toHaveBeenCalled());

  const restarted = startPlatform(records);
  expect(await isListed(restarted.call)).toBe(false);
  await vi.waitFor(() => expect(openCollection(records, "sessions", z.unknown()).values()).toEqual([]));
});

test("a transcript lists texts and tool calls, and whether the turn has ended", async () => {
  const { call, firstBot, history } = startPlatform();
  const sessions = `${await firstBot()}/sessions`;
  const { body: session } = await call("POST", sessions, {});
  const of = { sessionID: "ses_1" };
  const tool = { status: "completed" } as const;
  history.push(
    {
      info: { id: "m1", role: "user", time: { created: 1 }, ...of },
      parts: [
        { id: "p1", messageID: "m1", type: "text", text: "(a note)", synthetic: true, ...of },
        { id: "p2", messageID: "m1", type: "text", text: "Count the apples", ...of },
      ],
    },
    {
      info: { id: "m2", role: "assistant", time: { created: 2, completed: 3 }, finish: "tool-calls", ...of },
      parts: [{ id: "p3", messageID: "m2", type: "tool", tool: "bash", state: tool, ...of }],
    },
  );
  const transcript = `${sessions}/${session.session_id}/transcript`;
  expect((await call("GET", `${transcript}?limit=2&chars=9`)).body.messages).toMatchObject([
    { role: "user", text: "Count the", tools: [] },
    { role: "assistant", completed: null, tools: [{ tool: "bash", status: "completed" }] },
  ]);
  const saved = await call("GET", `${transcript}?shape=sync&history=true&limit=1`);
  expect(saved.body).toEqual({ available: true, source: "mirror", messages: history.slice(1) });
});

test("the audit trail keeps edited messages and their tool calls over a restart, until the thread is deleted", async () => {
  const { call, firstBot, conversations, history, records } = startPlatform();
  const sessions = `${await firstBot()}/sessions`;
  const thread = `${sessions}/${(await call("POST", sessions, {})).body.session_id}`;
  const otherThread = `${sessions}/${(await call("POST", sessions, {})).body.session_id}`;
  const of = { sessionID: "ses_1" };
  const prompt = (id: string, created: number, text: string): RuntimeMessage => ({
    info: { id, role: "user", time: { created }, ...of },
    parts: [{ id: `${id}-text`, messageID: id, type: "text", text, ...of }],
  });
  const state = { status: "completed", input: { command: "rm apples" } } as const;
  history.push(prompt("m1", 1, "Remove the apples"), {
    info: { id: "m2", role: "assistant", time: { created: 2 }, ...of },
    parts: [{ id: "p2", messageID: "m2", type: "tool", tool: "bash", state, ...of }],
  });
  const summaries = async (request: typeof call, path: string) =>
    (await request("GET", `${path}/audit`)).body.events.map(
      (event: { output_summary: string }) => event.output_summary,
    );

  // Simulate an undone revert, after which the messages are still in the conversation.
  conversations.get("ses_1")?.onRevert(history);
  expect(await summaries(call, thread)).toEqual(["rm apples", "Remove the apples"]);

  const restarted = startPlatform(records);
  expect(await summaries(restarted.call, otherThread)).toEqual([]);
  restarted.history.push(prompt("m3", 3, "Count the apples"));
  expect(await summaries(restarted.call, thread)).toEqual(["Count the apples", "rm apples", "Remove the apples"]);

  await restarted.call("DELETE", thread);
  expect(readFileSync(join(records, "reverted-events.jsonl"), "utf8")).not.toContain("apples");
});

test("a reasoning effort that the model does not support is not stored", async () => {
  const { call, firstBot } = startPlatform();
  const policy = `${await firstBot()}/gateway/routing-policy`;
  const modelGenerationConfig = { harbor: { reasoningEffort: "high" }, "harbor-swift": { reasoningEffort: "high" } };
  const { body } = await call("PUT", policy, { modelGenerationConfig });
  expect(body.project).toEqual({ modelGenerationConfig: { harbor: { reasoningEffort: "high" } } });
  expect((await call("GET", policy)).body).toEqual(body);
});
