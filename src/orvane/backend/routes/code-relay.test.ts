import { randomBytes } from "node:crypto";
import type { IdePairing } from "@shared/code-remote/pairing-link";
import { formatIdePairingLink } from "@shared/code-remote/pairing-link";
import { deriveIdePairingKeys, openSealedIdeFile, sealIdeMessage } from "@shared/code-remote/sealed-file";
import { timeOrderedId } from "@shared/code-remote/time-ordered-id";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { dispatchLocalRoute } from "../router/router";
import { registerCodeAppRelayRoutes } from "./code-relay";

const secrets = vi.hoisted(() => new Map<string, string>());
vi.mock("@/lib/session/secrets", () => ({
  readSecret: async (name: string) => secrets.get(name),
  writeSecret: async (name: string, value: string) => Boolean(secrets.set(name, value)),
  deleteSecret: async (name: string) => void secrets.delete(name),
}));
const signOutSteps = vi.hoisted((): (() => Promise<void>)[] => []);
vi.mock("@/lib/session/identity", () => ({
  getToken: async () => "token",
  currentIdentity: () => ({}),
  onBeforeSignOut: (step: () => Promise<void>) => signOutSteps.push(step),
}));
for (const method of ["info", "warn", "error"] as const) vi.spyOn(console, method).mockReturnValue();
registerCodeAppRelayRoutes();

const ROOT = "C:\\Users\\ada\\remote";
const pairing: IdePairing = {
  ...{ v: 1, tunnelId: "desk", psk: randomBytes(32).toString("base64url"), root: ROOT, name: "Ada’s desk" },
  api: "http://127.0.0.1:4870",
};
/** Fake files of the paired computer, by path. A number makes the request fail with that status. */
const files = new Map<string, string | number>();

beforeEach(async () => {
  files.clear();
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-05-01T12:00:00Z") });
  vi.stubGlobal("fetch", async (url: string, { body }: RequestInit) => {
    if (url.endsWith("/tunnel/connections/desk")) return Response.json({ isLive: true });
    if (!url.endsWith("/tunnel/rpc/desk")) return Response.json({ message: "No such computer" }, { status: 404 });
    const { method, params } = JSON.parse(String(body));
    if (method === "fs.write") files.set(params.path, params.content);
    const content = files.get(params.path) ?? 500;
    if (typeof content === "string") return Response.json({ result: { content } });
    return Response.json({ message: content === 500 ? "not found" : "Refused" }, { status: content });
  });
  expect(await callRoute("POST /api/ide/pairing", { link: formatIdePairingLink(pairing) })).toMatchObject({
    status: 200,
  });
});

afterEach(() => vi.useRealTimers());

async function callRoute(endpoint: string, json?: object, headers: HeadersInit = {}) {
  const [method = "", path = ""] = endpoint.split(" ");
  const response = await dispatchLocalRoute(
    new Request(`http://localhost${path}`, { method, headers, ...(json && { body: JSON.stringify(json) }) }),
  );
  return { status: response?.status, body: await response?.json() };
}

async function writeAsComputer(name: string, logicalName: string, record: object, psk = pairing.psk) {
  const path = [ROOT, ...name.split("/")].join("\\");
  files.set(path, await sealIdeMessage(await deriveIdePairingKeys(psk), "d2p", logicalName, record));
}

async function openAsComputer(name: string, logicalName: string) {
  const text = String(files.get([ROOT, ...name.split("/")].join("\\")));
  return openSealedIdeFile(await deriveIdePairingKeys(pairing.psk), "p2d", logicalName, text);
}

test("pairs only with a computer of this account, and forgets it", async () => {
  const paired = { paired: true, name: "Ada’s desk", pairedAt: "2026-05-01T12:00:00.000Z", sameAccount: true };
  const pairWithChanges = (changes: object) =>
    callRoute("POST /api/ide/pairing", { link: formatIdePairingLink({ ...pairing, ...changes }) });
  expect(await pairWithChanges({ psk: "short" })).toMatchObject({
    status: 400,
    body: { error: expect.stringMatching(/pairing code/) },
  });
  expect(await pairWithChanges({ api: "https://other.example" })).toMatchObject({
    status: 400,
    body: { error: expect.stringMatching(/other\.example/) },
  });
  expect(await pairWithChanges({ tunnelId: "unknown" })).toMatchObject({
    status: 404,
    body: { error: expect.stringMatching(/not on your Orvane/) },
  });
  expect(await callRoute("GET /api/ide/pairing")).toEqual({ status: 200, body: paired });
  expect((await pairWithChanges({})).body).toEqual({ ...paired, online: true });

  vi.resetModules(); // simulates a page reload
  expect((await callRoute("GET /api/ide/pairing")).body).toEqual(paired);
  expect((await callRoute("DELETE /api/ide/pairing")).body).toEqual({ paired: false });
  expect(await callRoute("GET /api/ide/state")).toMatchObject({ status: 409 });
  vi.resetModules();
  expect((await callRoute("GET /api/ide/pairing")).body).toEqual({ paired: false });
});

test("signing out ends the phone's access", async () => {
  for (const step of signOutSteps) await step();
  vi.resetModules(); // simulates a page reload
  expect((await callRoute("GET /api/ide/pairing")).body).toEqual({ paired: false });
});

test("explains why the state can't be read", async () => {
  const state = { at: "2026-05-01T11:59:00Z", agents: [{ id: "a", file: "agents/a.json", status: "idle" }] };
  const readRemoteState = async () => (await callRoute("GET /api/ide/state")).body;
  expect(await readRemoteState()).toMatchObject({ ok: false, missing: true });
  await writeAsComputer("state.json", "state", state);
  expect(await readRemoteState()).toEqual({
    ok: true,
    state: { ...state, agents: [{ ...state.agents[0], pending: [] }] },
  });
  await writeAsComputer("state.json", "agent:a", state);
  expect(await readRemoteState()).toMatchObject({
    ok: false,
    repair: false,
    message: expect.stringMatching(/integrity/),
  });
  await writeAsComputer("state.json", "state", { at: 1, agents: "none" });
  expect(await readRemoteState()).toMatchObject({
    ok: false,
    repair: false,
    message: expect.stringMatching(/integrity/),
  });
  await writeAsComputer("state.json", "state", state, randomBytes(32).toString("base64url"));
  expect(await readRemoteState()).toMatchObject({
    ok: false,
    repair: true,
    message: expect.stringMatching(/new pairing code/),
  });
  files.set(`${ROOT}\\state.json`, 502);
  expect(await readRemoteState()).toMatchObject({ ok: false, offline: true });
});

test("a chat comes with the age of the computer's heartbeat, whatever its clock says", async () => {
  const agent = { id: "a", file: "agents/a-1.json", status: "idle" };
  const readAgent = async () => (await callRoute("GET /api/ide/agent?id=a&file=agents/a-1.json")).body;
  const items = [{ k: "user", text: "Hi" }, { k: "hologram" }];
  await writeAsComputer("agents/a-1.json", "agent:a", { rev: 1, agent, items });
  expect(await readAgent()).toMatchObject({ ok: true, detail: { rev: 1, items: [items[0]] }, heartbeatAgeMs: null });
  await writeAsComputer("state.json", "state", { at: "2026-05-01T11:59:00Z", agents: [] });
  vi.setSystemTime(Date.now() + 30_000);
  expect(await readAgent()).toMatchObject({ heartbeatAgeMs: 90_000 });
  await writeAsComputer("state.json", "state", { at: "1999-01-01T00:00:00Z", agents: [] });
  vi.setSystemTime(Date.now() + 30_000);
  expect(await readAgent()).toMatchObject({ heartbeatAgeMs: 0 });
  vi.setSystemTime(Date.now() + 5000);
  expect(await readAgent()).toMatchObject({ heartbeatAgeMs: 5000 });
  expect(await callRoute("GET /api/ide/agent?id=a&file=../state.json")).toMatchObject({ status: 400 });
});

test("a command whose response was lost is sent again under the same id", async () => {
  const sendCommand = () =>
    callRoute("POST /api/ide/command", { kind: "send", agentId: "a", text: "Hi" }, { [ATTEMPT_HEADER]: "one" });
  const { fetch } = globalThis;
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const response = await fetch(url, init);
    return url.endsWith("/tunnel/rpc/desk") ? Response.json({ message: "Timeout" }, { status: 504 }) : response;
  });
  expect((await sendCommand()).status).toBeGreaterThan(399);
  const written = [...files.keys()];
  vi.stubGlobal("fetch", fetch);
  const { body } = await sendCommand();
  expect([...files.keys()]).toEqual(written);
  expect(written).toEqual([`${ROOT}\\inbox\\${body.id}.json`]);
  expect(await openAsComputer(`inbox/${body.id}.json`, `inbox:${body.id}`)).toMatchObject({ id: body.id });
});

test("a command reaches the computer sealed, and its result comes back", async () => {
  const { body } = await callRoute("POST /api/ide/command", { kind: "send", agentId: "a", text: "Secret plan " });
  expect(String(files.get(`${ROOT}\\inbox\\${body.id}.json`))).not.toContain("Secret");
  expect(await openAsComputer(`inbox/${body.id}.json`, `inbox:${body.id}`)).toMatchObject({ text: "Secret plan" });
  const readResult = async () => (await callRoute(`GET /api/ide/result/${body.id}`)).body;
  expect(await readResult()).toEqual({ done: false });
  await writeAsComputer(`outbox/${body.id}.json`, `outbox:${timeOrderedId()}`, { ok: true });
  expect(await readResult()).toEqual({ done: false, message: "The answer failed its integrity check." });
  await writeAsComputer(`outbox/${body.id}.json`, `outbox:${body.id}`, { ok: false, error: "No" });
  expect(await readResult()).toEqual({ done: true, result: { ok: false, error: "No" } });
});

test.each([
  { command: { kind: "cancel" }, error: "Choose an agent" },
  { command: { kind: "dance", agentId: "a" }, error: "Unknown command" },
  { command: { kind: "mode", agentId: "a", modeId: "m".repeat(129) }, error: "Unknown command" },
  { command: { kind: "send", agentId: "a", text: " " }, error: "Write a message first" },
])("refuses $command", async ({ command, error }) => {
  expect(await callRoute("POST /api/ide/command", command)).toEqual({ status: 400, body: { error } });
  expect(files.size).toBe(0);
});

test("a photo is uploaded in chunks", async () => {
  const uploadPhoto = (size: number, mime = "image/png") =>
    callRoute("POST /api/ide/upload", { mime, data: randomBytes(size).toString("base64") });
  expect((await uploadPhoto(122_880)).body.chunks).toBe(1);
  const { body } = await uploadPhoto(122_881);
  expect(body).toEqual({ upload: expect.any(String), chunks: 2, mime: "image/png" });
  const last = await openAsComputer(`upload/${body.upload}.1.json`, `upload:${body.upload}:1`);
  expect(last).toEqual({ data: expect.stringMatching(/^.{2}==$/) });
  expect(await uploadPhoto(7 * 1024 * 1024)).toMatchObject({ status: 413 });
  expect(await uploadPhoto(10, "image/svg+xml")).toMatchObject({ status: 400 });
});

test("media is joined from its chunks", async () => {
  const id = "0123456789abcdef0123456789abcdef";
  const readMedia = async () => (await callRoute(`GET /api/ide/media/${id}`)).body;
  const header = { chunks: 2, bytes: 5, mime: "text/plain" };
  await writeAsComputer(`media/${id}.json`, `media:${id}`, { ...header, chunks: 71 });
  expect(await readMedia()).toEqual({ ok: false, offline: false, message: expect.stringMatching(/too large/) });
  await writeAsComputer(`media/${id}.json`, `media:${id}`, header);
  await writeAsComputer(`media/${id}.0.json`, `media:${id}:0`, { data: btoa("hel") });
  await writeAsComputer(`media/${id}.1.json`, `media:${id}:1`, { data: btoa("l") });
  expect(await readMedia()).toMatchObject({ ok: false, status: 502 });
  await writeAsComputer(`media/${id}.1.json`, `media:${id}:1`, { data: btoa("lo") });
  expect(await readMedia()).toEqual({ ok: true, mime: "text/plain", name: "file", data: btoa("hello") });
});
