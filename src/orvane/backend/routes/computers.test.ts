// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { botIdOf } from "../runtime/bots/bot-record";
import { ScriptedAgent } from "../runtime/turns/scripted-agent";
import { registerComputerRoutes } from "./computers";
import { registerTerminalRoutes } from "./terminals";
import { registerTurnControlRoutes } from "./turn-control";
import { registerWorkspaceRoutes } from "./workspace-files";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => undefined,
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));
vi.mock("../runtime/bots/load-bots", () => ({ loadBot: async () => agent.bot, ensureBotsLoaded: async () => {} }));

registerWorkspaceRoutes();
registerTerminalRoutes();
registerTurnControlRoutes();
registerComputerRoutes();

let agent: ScriptedAgent;
let thread = 0;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "info").mockReturnValue();
  thread += 1;
  agent = new ScriptedAgent(`t${thread}`);
  agent.bot.activeThreadId = agent.threadId;
});
afterEach(() => {
  agent.stop();
  vi.useRealTimers();
});

async function callRoute(method: string, path: string, body?: object) {
  const address = path.startsWith("/api") ? path : `/api/bots/${botIdOf(agent.bot)}${path}`;
  const request = new Request(`http://localhost${address}`, { method, body: body && JSON.stringify(body) });
  const responding = dispatchLocalRoute(request);
  await vi.advanceTimersByTimeAsync(10_000);
  const response = await responding;
  return { code: response?.status, ...(await response?.json()) };
}

test.each([
  { request: "POST /workspace/upload?name=a/b.txt", code: 400, error: "That file name can't be used" },
  { request: "POST /workspace/upload?name=..", code: 400, error: "That file name can't be used" },
  { request: "POST /workspace/upload?name=a&dir=a/..", code: 400, error: "Invalid path" },
  { request: "PATCH /terminal/p", body: { size: { cols: 1, rows: 9 } }, code: 400, error: "A size needs cols" },
  { request: "POST /terminal", body: { threadId: "other" }, code: 409, error: "Open a thread first" },
  { request: "POST /computer/reboot", code: 404, error: "Unknown computer action" },
  { request: "POST /computer/screenshot", code: 409, error: "Screen capture isn't part of" },
])("$request is refused before it reaches the platform", async ({ request, body, code, error }) => {
  const [method = "", path = ""] = request.split(" ");
  expect(await callRoute(method, path, body)).toEqual({ code, error: expect.stringContaining(error) });
  expect(agent.requests).toEqual([]);
});

test("after a stop, only a request that may wake the computer does", async () => {
  agent.intercept = (request) => (request === "GET file" ? Response.json([{ name: "a", path: "a" }]) : undefined);
  agent.status = "stopped";
  expect(await callRoute("POST", "/computer/stop", {})).toEqual({ code: 200, ok: true, computers: [] });
  expect(await callRoute("GET", "/workspace/status?fresh=1")).toMatchObject({ status: "stopped" });
  expect(await callRoute("GET", "/workspace?wake=0")).toMatchObject({ code: 409 });
  expect(await callRoute("DELETE", "/terminal/p")).toMatchObject({ ok: true });
  expect(agent.requests).not.toContain("POST start");

  expect(await callRoute("GET", "/workspace")).toMatchObject({ wasAsleep: true, entries: [{ path: "/workspace/a" }] });
  expect((await callRoute("GET", "/api/computers/running")).computers).toMatchObject([
    { botName: "Ada", threadName: "Tea" },
  ]);
});

test("a stop whose response was lost is repeated, and not reported as failed", async () => {
  let stops = 0;
  agent.intercept = (request) => {
    if (request !== "POST stop" || ++stops > 1) return undefined;
    throw new TypeError("Failed to fetch");
  };
  expect(await callRoute("POST", "/computer/stop", {})).toMatchObject({ code: 200 });
  expect(stops).toBe(2);
});

test("a stop during an upload fails the upload and holds", async () => {
  agent.intercept = (request) => {
    if (request !== "POST upload") return undefined;
    agent.status = "stopped";
    return Response.json({ error: "This computer is asleep" }, { status: 503 });
  };
  expect(await callRoute("POST", "/workspace/upload?name=a.txt", {})).toMatchObject({ code: 409 });
  expect(agent.status).toBe("stopped");
});

test.each([
  { failures: ["failed"], starts: 2, response: { code: 200, entries: [{ path: "/workspace/a" }] } },
  { failures: ["failed", "failed"], starts: 2, response: { code: 503, error: expect.stringContaining("not start") } },
  { failures: ["stopped"], starts: 1, response: { code: 409 } },
])("a file request repeats a failed start once, but not after a Stop ($failures)", async (computer) => {
  agent.status = "stopped";
  const failures = [...computer.failures];
  agent.intercept = (request) => {
    if (request === "GET file") return Response.json([{ name: "a", path: "a" }]);
    const status = request === "POST start" ? failures.shift() : undefined;
    if (!status) return undefined;
    agent.status = status;
    return Response.json({ stage: "failed", retriable: true });
  };
  expect(await callRoute("GET", "/workspace")).toMatchObject(computer.response);
  expect(agent.requests.filter((request) => request === "POST start")).toHaveLength(computer.starts);
});

test("a thread that becomes visible is followed only while its computer runs, also if it was woken elsewhere", async () => {
  const isFollowedWhenShown = async () => {
    agent.bot.sessions = [{ session_id: agent.threadId, status: "stopped" }];
    await callRoute("GET", `/api/threads/${agent.threadId}/messages`);
    return agent.requests.includes("GET event");
  };
  agent.status = "stopped";
  expect(await isFollowedWhenShown()).toBe(false);
  agent.status = "running";
  expect(await isFollowedWhenShown()).toBe(true);
});

test("a computer that stopped elsewhere leaves the running list", async () => {
  const sessions = [{ session_id: agent.threadId, status: "stopped" }];
  agent.intercept = (request) => (request === "GET sessions" ? Response.json(sessions) : undefined);
  expect(await callRoute("GET", "/api/computers/running")).toEqual({ code: 200, computers: [] });
});

test("requests for the running list that arrive together share their requests to the platform", async () => {
  agent.bot.sessions = [{ session_id: agent.threadId, status: "running" }];
  const responses = await Promise.all(Array.from({ length: 8 }, () => callRoute("GET", "/api/computers/running")));
  expect(responses.map(({ computers }) => computers.length)).toEqual(Array(8).fill(1));
  expect(agent.requests.filter((request) => request === "GET sessions")).toHaveLength(2);
});
