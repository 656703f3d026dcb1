import { spawnSync } from "node:child_process";
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { basename, delimiter, join } from "node:path";
import type { DaemonClient } from "@shared/code/daemon-client";
import { CLI_AGENT } from "@shared/design-agent/engines";
import type { PermissionChoice } from "@shared/design-agent/permission-card";
import { BUSY_IN_CODE, type DesignAgentEvent, type DesignPromptInput } from "@shared/design-agent/turns";
import { afterAll, expect, onTestFinished, test, vi } from "vitest";
import { CODE_FOLDER } from "../scripts/code-targets.mjs";
import { createCliTurns } from "../shell/design/agent/cli/cli-turns";
import { findClaude } from "../shell/design/agent/cli/find-claude";
import { createDesignAgent } from "../shell/design/agent/design-agent";
import { createDaemonConnection } from "../shell/design/agent/engine/daemon-connection";
import { createDesignChats } from "../shell/design/agent/engine/design-chats";
import { createDesignEngine } from "../shell/design/agent/engine/design-engine";
import { createDesignStore } from "../shell/design/design-store";

/** Loads the code application's modules as the shell does. They start the real daemon in a separate process. */
const load = createRequire(join(CODE_FOLDER, "packages/zoravar/dist/main.js"));
const home = realpathSync(mkdtempSync(join(tmpdir(), "design-runs-")));
const daemonHome = join(home, "code");
process.env.HAVREL_HOME = daemonHome;
mkdirSync(daemonHome);
// Simulate a full disk for the daemon's log. Only Linux has `/dev/full`, to which all writes fail.
if (existsSync("/dev/full")) symlinkSync("/dev/full", join(daemonHome, "daemon.log"));
load("./daemon/daemon-manager").register({ handle() {}, claimHome: async () => {} }, {});

afterAll(async () => {
  await load("./daemon/daemon-manager").stopDaemon("quit");
  rmSync(home, { recursive: true, maxRetries: 5 });
});

interface SetUpOptions {
  readonly stallMs?: number;
  /** Wraps the daemon's client, to inject faults. */
  readonly wrapClient?: (client: DaemonClient) => DaemonClient;
  readonly webSocket?: unknown;
}

const cli = createCliTurns({ findCli: findClaude });

async function setUp({ stallMs, wrapClient = (client) => client, webSocket }: SetUpOptions = {}) {
  const store = createDesignStore({ userDataDir: home });
  const folder = await store.adopt(mkdtempSync(join(home, "design-")));
  const connect = createDaemonConnection(async () => {
    await load("./daemon/daemon-manager").prewarmDaemon();
    const loadWithFaults = (name: string) => (name === "ws" && webSocket ? { WebSocket: webSocket } : load(name));
    return { require: Object.assign(loadWithFaults, load) };
  });
  const client = async () => wrapClient(await connect());
  const log = vi.fn();
  const toolServer = async () => ({ url: "http://127.0.0.1:9/mcp" });
  const chats = createDesignChats({ client, toolServer, log });
  const engine = createDesignEngine({ client, chats, signIn: async () => {}, stallMs, log });
  const agent = createDesignAgent({
    resolveFolder: store.resolve,
    engine,
    cli: createCliTurns({ findCli: findClaude }),
    log,
  });
  onTestFinished(async () => (await connect()).close());

  function sendPrompt(text: string, options: Partial<DesignPromptInput> = {}) {
    const events: DesignAgentEvent[] = [];
    const input = { folder, agent: "orvane-local", model: "local-fast", request: "r", prompt: text, ...options };
    const started = agent.prompt(input, (event) => events.push(event));
    const eventOf = async <Type extends DesignAgentEvent["type"]>(type: Type) => {
      await vi.waitUntil(() => events.some((event) => event.type === type));
      return events.find((event): event is Extract<DesignAgentEvent, { type: Type }> => event.type === type)!;
    };
    const reply = () => events.map((event) => (event.type === "text" ? event.text : "")).join("");
    return { started, events, eventOf, reply, done: () => eventOf("done") };
  }
  return { folder, agent, engine, client, sendPrompt };
}

/** Whether a process is running. A zombie process does not count. */
function isRunning(pid: number): boolean {
  const { stdout } = spawnSync("ps", ["-o", "stat=", "-p", String(pid)], { encoding: "utf8" });
  return /^[^Z]/.test(stdout.trim());
}

/** Returns the choice that corresponds to a button of a permission card. */
const buttonChoice = (button: string) => ({ button });

test("a turn streams, and a follow-up continues its chat, unless that is at work in Code", async () => {
  const { client, sendPrompt } = await setUp();
  const first = sendPrompt("say: one two three");
  const { sessionId, error } = await first.done();
  expect([first.reply(), error]).toEqual(["one two three", null]);
  const next = sendPrompt("say: four", { sessionId });
  expect(await next.done()).toMatchObject({ sessionId, error: null, request: "r" });
  expect(next.reply()).toBe("four");

  const daemon = await client();
  await daemon.setAgentMode(sessionId!, "default");
  await daemon.sendAgentMessage(sessionId!, "run `true`");
  await expect(sendPrompt("say: five", { sessionId }).started).rejects.toThrow(BUSY_IN_CODE);
  expect((await daemon.fetchAgent(sessionId!))?.currentModeId).toBe("default");
  await daemon.cancelAgent(sessionId!);
});

test("cards wait for the user, and only for what the mode leaves to them", async () => {
  const { folder, agent, sendPrompt } = await setUp();
  const respondToRequest = async (text: string, choice: PermissionChoice, options: Partial<DesignPromptInput> = {}) => {
    const turn = sendPrompt(text, options);
    const { runId, requestId, card } = await turn.eventOf("permission");
    expect(await agent.respond(runId, requestId, choice)).toBe(true);
    const { sessionId, error } = await turn.done();
    expect([error, turn.events.filter(({ type }) => type === "permission-resolved")]).toMatchObject([null, [{}]]);
    return { card, sessionId, reply: turn.reply() };
  };
  const isThere = (name: string) => existsSync(join(folder, name));

  const denied = await respondToRequest("run `touch x`", buttonChoice("deny"));
  expect(denied.card).toMatchObject({ title: "Run a command?", preview: "$ touch x", buttons: { length: 3 } });
  expect(isThere("x")).toBe(false);
  await respondToRequest("run `touch once`", buttonChoice("once"));
  const { sessionId } = await respondToRequest("run `touch always`", buttonChoice("always"));
  rmSync(join(folder, "always"));
  expect((await sendPrompt("run `touch always`", { sessionId }).done()).error).toBeNull();
  expect([isThere("once"), isThere("always")]).toEqual([true, true]);

  const question = await respondToRequest('ask me "Tea?" (yes, no)', { answers: { Question: "yes" } }, { auto: true });
  expect(question).toMatchObject({ card: { kind: "question" }, reply: "You answered: yes" });
  const plan = await respondToRequest("plan: run `touch planned`", buttonChoice("keep"), { auto: true });
  expect([plan.card.kind, isThere("planned")]).toEqual(["plan", false]);
});

test.each(["orvane-local", "local-plain"])("Auto needs no card on %s, and the next turn asks again", async (engine) => {
  const { agent, client, sendPrompt } = await setUp();
  const options = { agent: engine, model: "" };
  const auto = sendPrompt("run `true`", { ...options, auto: true });
  const { sessionId } = await auto.done();
  expect([auto.reply(), auto.events.some(({ type }) => type === "permission")]).toEqual([
    "The command finished.",
    false,
  ]);
  const mode = (await (await client()).fetchAgent(sessionId!))?.currentModeId;
  expect(mode).toBe("acceptEdits");
  const next = sendPrompt("run `true`", { ...options, sessionId });
  const { runId, requestId } = await next.eventOf("permission");
  await agent.respond(runId, requestId, false);
  await next.done();
});

test("Stop ends a command with its children, a question, and a turn that has only just started", async () => {
  const { folder, agent, sendPrompt } = await setUp();
  const pidFile = join(folder, "pid");
  const command = sendPrompt("run `sleep 600 & echo $! > pid; wait`", { auto: true });
  await vi.waitUntil(() => existsSync(pidFile) && readFileSync(pidFile, "utf8").trim());
  const pid = Number(readFileSync(pidFile, "utf8"));
  const stopTurn = async ({ eventOf, done }: typeof command) => {
    const { runId } = await eventOf("started");
    expect(await agent.stop(runId)).toBe(true);
    const { error, sessionId } = await done();
    expect([error, await agent.stop(runId)]).toEqual(["Stopped", false]);
    return sessionId;
  };
  const sessionId = await stopTurn(command);
  await vi.waitUntil(() => !isRunning(pid));

  const question = sendPrompt('ask me "Tea?"', { sessionId });
  await question.eventOf("permission");
  await stopTurn(question);
  await stopTurn(sendPrompt("think for 60 seconds"));
  await stopTurn(sendPrompt("think for 60 seconds", { sessionId }));
  expect(await agent.history({ folder, engine: "orvane-local", sessionId })).toHaveLength(4);
});

test("the daemon keeps running while the disk is full", async () => {
  const { sendPrompt } = await setUp();
  const { sessionId } = await sendPrompt("say: one").done();
  const draft = join(daemonHome, "state.json.new");
  mkdirSync(draft); // Makes saving the daemon's state fail, which the daemon logs.
  onTestFinished(() => rmSync(draft, { recursive: true }));
  for (const text of ["two", "three"]) {
    expect(await sendPrompt(`say: ${text}`, { sessionId }).done()).toMatchObject({ error: null });
  }
});

test("a killed daemon ends the turn with an error, and the next prompt works", async () => {
  const { sendPrompt } = await setUp();
  const turn = sendPrompt("think for 60 seconds", { auto: true });
  await turn.started;
  const { pid } = JSON.parse(readFileSync(join(daemonHome, "daemon.json"), "utf8"));
  process.kill(pid, "SIGKILL");
  const { error, sessionId } = await turn.done();
  expect(error).toContain("not connected");
  const next = sendPrompt("say: back", { sessionId });
  expect(await next.done()).toMatchObject({ error: null, sessionId });
  expect(next.reply()).toBe("back");
});

test("a new chat that stays silent is started again once", async () => {
  const silent = new Set<string>();
  /** Hides all events of the first chat, as if its agent did not respond. */
  const wrapClient = (client: DaemonClient): DaemonClient =>
    new Proxy(client, {
      get(target, name: keyof DaemonClient) {
        if (name === "createAgent")
          return async (options: Parameters<DaemonClient["createAgent"]>[0]) => {
            const agent = await target.createAgent(options);
            if (silent.size === 0) silent.add(agent.id);
            return agent;
          };
        if (name === "fetchAgentTimeline")
          return async (id: string) => (silent.has(id) ? { entries: [] } : target.fetchAgentTimeline(id));
        if (name === "subscribeAgentTimeline")
          return async (id: string, listener: () => void) => {
            if (!silent.has(id)) return target.subscribeAgentTimeline(id, listener);
            // Wait until the agent's command has run, because the time limit for the first output starts after this
            // subscription.
            await vi.waitUntil(() => existsSync(join(folder, "seen")));
            return () => {};
          };
        return target[name];
      },
    });
  const { folder, sendPrompt } = await setUp({ stallMs: 300, wrapClient });
  const turn = sendPrompt("run `test -e seen && echo second || { touch seen; sleep 60; }`", { auto: true });
  const { error, sessionId } = await turn.done();
  expect([error, silent.has(sessionId!)]).toEqual([null, false]);
  expect(turn.reply()).toContain("second");
  const labels = turn.events.flatMap((event) => (event.type === "step" && !event.id ? event.label : []));
  expect(labels).toEqual(["The engine was slow to start; trying again"]);
});

test("a turn that outlasts a wait for its end works on", async () => {
  const wrapClient = (client: DaemonClient): DaemonClient => {
    const { waitForFinish } = client;
    return Object.assign(client, { waitForFinish: (id: string) => waitForFinish(id, 50) });
  };
  const { sendPrompt } = await setUp({ wrapClient });
  const turn = sendPrompt("run `sleep 0.5`", { auto: true });
  expect([(await turn.done()).error, turn.reply()]).toEqual([null, "The command finished."]);
});

test("messages that are lost, late or doubled neither repeat nor lose anything", async () => {
  let count = 0;
  class FaultyWebSocket extends load("ws").WebSocket {
    set onmessage(listener: (event: { data: string }) => void) {
      super.onmessage = (event: { data: string }) => {
        const isEvent = JSON.parse(event.data).kind === "timeline";
        const fault = isEvent ? ++count % 4 : 3;
        if (fault === 0) return;
        if (fault === 1) setTimeout(() => listener(event), 40);
        else listener(event);
        if (fault === 2) listener(event);
      };
    }
  }
  const { agent, sendPrompt } = await setUp({ webSocket: FaultyWebSocket });
  const words = Array.from({ length: 40 }, (_, index) => `w${index}`).join(" ");
  let sessionId: string | null = null;
  for (const start of ["new", "again"]) {
    const turn = sendPrompt(`say: ${start} ${words}\nrun \`true\`\nask me "Tea?"`, {
      model: "local-steady",
      sessionId,
    });
    const { runId, requestId } = await turn.eventOf("permission");
    await agent.respond(runId, requestId, buttonChoice("once"));
    await vi.waitUntil(() => turn.events.filter(({ type }) => type === "permission").length === 2);
    const question = turn.events.findLast((event) => event.type === "permission");
    await agent.respond(runId, question!.requestId, { answers: { Question: "yes" } });
    ({ sessionId } = await turn.done());
    expect(turn.reply()).toBe(`${start} ${words}\n\nThe command finished.\n\nYou answered: yes`);
    const counts = ["started", "permission", "permission-resolved", "done"].map(
      (type) => turn.events.filter((event) => event.type === type).length,
    );
    expect(counts).toEqual([1, 2, 2, 1]);
  }
});

test("Code gets the board's chat out of Auto, also after its project was deleted there; a board without one gets a new chat", async () => {
  const { folder, agent, engine, client, sendPrompt } = await setUp();
  const { sessionId } = await sendPrompt("say: hello").done();
  const daemon = await client();
  await daemon.setAgentMode(sessionId!, "bypass");
  const chat = { engine: "orvane-local", sessionId, model: null, thinking: null, title: "Home", context: "say: hi" };
  const modeOf = async (id: string) => (await daemon.fetchAgent(id))?.currentModeId;
  expect(await engine.chatForCode(folder, chat)).toEqual({ serverId: expect.any(String), agentId: sessionId });
  expect(await modeOf(sessionId!)).toBe("acceptEdits");

  const { workspace } = await daemon.openProject(folder);
  expect(workspace.name).toBe(`Design - ${basename(folder)}`);
  await daemon.deleteProject(workspace.projectId);
  const { agentId } = await engine.chatForCode(folder, chat);
  expect(await agent.history({ folder, engine: "orvane-local", sessionId: agentId })).toEqual([
    { role: "user", text: "say: hello" },
    { role: "agent", text: "hello", steps: [] },
  ]);

  const made = await engine.chatForCode(folder, { ...chat, engine: CLI_AGENT });
  expect(made.created).toEqual({ engine: "orvane-local", sessionId: made.agentId });
  expect(await modeOf(made.agentId)).toBe("acceptEdits");
});

/** The source of a fake command-line agent, which is first on PATH. Its behaviour depends on the prompt. */
const CLI_SCRIPT = `#!${process.execPath}
const { readFileSync, writeFileSync, writeSync } = require("node:fs");
const args = process.argv.slice(2);
// The folder's own settings could define hooks, which are commands.
const sources = args[args.indexOf("--setting-sources") + 1];
// An allowed tool works in every folder, not only in the design's.
const changesAnyFile = /Edit|Write/.test(args[args.indexOf("--allowedTools") + 1]);
if (sources !== "user" || changesAnyFile || process.env.ORVANE_MOBBIN_API_SECRET) { writeSync(2, "Unsafe\\n"); process.exit(4); }
const print = (record) => writeSync(1, JSON.stringify(record) + "\\n");
if (process.env.CLI_EXITS_EARLY) { writeSync(2, "a warning\\nNot signed in\\n"); process.exit(3); }
const prompt = readFileSync(0, "utf8");
const session = args.includes("--resume") ? args[args.indexOf("--resume") + 1] : "0a1b2c3d-cli";
if (session === "dead0000") { writeSync(2, "No conversation found\\n"); process.exit(1); }
print({ type: "system", subtype: "init", session_id: session });
if (prompt.startsWith("wait")) {
  process.on("SIGTERM", () => prompt === "wait forever" || process.exit(143));
  setInterval(() => {}, 1000);
  writeFileSync(prompt, "");
}
else if (prompt === "crash") process.kill(process.pid, "SIGKILL");
else {
  writeSync(1, "not JSON\\n");
  print({ type: "assistant", message: { content: [
    { type: "text", text: " " },
    { type: "tool_use", name: "Read", input: { file_path: "C:\\\\a\\\\design.json" } },
    { type: "text", text: prompt.startsWith("long") ? "x".repeat(1_000_000) : prompt },
  ] } });
  const bytes = Buffer.from(JSON.stringify({ type: "assistant", message: { content: [{ type: "text", text: "é" }] } }) + "\\n");
  const half = bytes.indexOf(0xc3) + 1;
  writeSync(1, bytes.subarray(0, half));
  setTimeout(() => {
    writeSync(1, bytes.subarray(half));
    print({ type: "result", is_error: prompt.startsWith("fail"), result: "Out of credit", session_id: session });
  }, 50);
}
`;

test("the installed command-line agent runs a turn, continues its chat, fails and stops", async () => {
  const bin = mkdtempSync(join(home, "bin-"));
  writeFileSync(join(bin, "claude"), CLI_SCRIPT, { mode: 0o755 });
  vi.stubEnv("PATH", bin + delimiter + process.env.PATH);
  vi.stubEnv("ORVANE_MOBBIN_API_SECRET", "key");
  onTestFinished(() => void vi.unstubAllEnvs());
  const { folder, agent, sendPrompt } = await setUp();
  const options = { agent: CLI_AGENT, model: "opus" };
  const alone = createDesignAgent({ resolveFolder: async () => folder, engine: undefined, cli });
  const offeredAgents = async ({ agents }: typeof agent) => (await agents(folder)).map(({ id }) => id);
  expect([await offeredAgents(agent), await offeredAgents(alone)]).toEqual([
    ["orvane-local", "local-plain"],
    [CLI_AGENT],
  ]);

  const picture = { data: Buffer.from("picture").toString("base64"), mimeType: "image/jpeg" };
  const turn = sendPrompt("Make it blue", { ...options, images: [picture, picture] });
  const { sessionId, error } = await turn.done();
  expect([sessionId, error]).toEqual(["0a1b2c3d-cli", null]);
  const [, , step, text, last] = turn.events;
  expect([step, last]).toMatchObject([{ label: "Read design.json" }, { text: "é" }]);
  const [, paths = ""] = /^Make it blue\n\nAttached images \(read them first\): (.*)$/.exec(
    (text as { text: string }).text,
  )!;
  expect(paths.split(", ").map((path) => readFileSync(join(folder, path), "utf8"))).toEqual(["picture", "picture"]);

  const long = sendPrompt("long", { ...options, sessionId: "ffff0000-1" });
  expect(await long.done()).toMatchObject({ sessionId: "ffff0000-1", error: null });
  expect(long.reply()).toHaveLength(1_000_001);
  const deleted = sendPrompt("Make it red", { ...options, sessionId: "dead0000" });
  expect(await deleted.done()).toMatchObject({ sessionId: "0a1b2c3d-cli", error: null });
  expect(await sendPrompt("fail", options).done()).toMatchObject({ error: "Out of credit" });
  expect((await sendPrompt("crash", options).done()).error).toContain("SIGKILL");

  for (const text of ["wait", "wait forever"]) {
    const waiting = sendPrompt(text, options);
    const { runId } = await waiting.started;
    // Wait for this file, which the agent writes once it has registered its SIGTERM handler.
    await vi.waitUntil(() => existsSync(join(folder, text)));
    const stops = [await agent.stop(runId), (await waiting.done()).error, await agent.stop(runId)];
    expect(stops).toEqual([true, "Stopped", false]);
  }
  vi.stubEnv("CLI_EXITS_EARLY", "1");
  expect((await sendPrompt("x".repeat(40_000), options).done()).error).toBe("Not signed in");
});
