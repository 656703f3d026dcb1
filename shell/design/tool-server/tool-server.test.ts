import { execFile } from "node:child_process";
import fs from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { StreamableHTTPClientTransport } from "@modelcontextprotocol/sdk/client/streamableHttp.js";
import type { DesignToolsConnection } from "@shared/bridge/design";
import { serializeManifest } from "@shared/design/manifest";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { createDesignStore } from "../design-store";
import type { ViewBoards } from "../mirror/design-mirrors";
import { createToolServer } from "./tool-server";

let home: string;
let folder: string;
let secrets: Map<string, string>;

const PING = JSON.stringify({ jsonrpc: "2.0", id: 1, method: "ping" });
const REPORT = "BOARD 800x600\n\nPROBLEMS\n- one\n- two\n- three\n- four\n\nLAYERS";
/** A fake renderer that has only rendered the board "home". */
const view: ViewBoards = async (_folder, ids) =>
  (ids as string[]).filter((id) => id === "home").map((id) => ({ id, png: "iVBORw==", layout: REPORT }));

/**
 * Simulates a restart of the app: creates a server with the same files and secrets. The keyring is locked for the first
 * `failedReads` reads.
 */
function newRun(failedReads = 0) {
  const store = createDesignStore({ userDataDir: join(home, "data") });
  const secretStore = {
    isLocked: false,
    async get(name: string) {
      secretStore.isLocked = failedReads-- > 0;
      return (!secretStore.isLocked && secrets.get(name)) || null;
    },
    set: async (name: string, value: string) => void secrets.set(name, value),
  };
  return { store, server: createToolServer({ store, view, secrets: secretStore, log: () => {} }) };
}

async function openClient({ url, key }: DesignToolsConnection): Promise<Client> {
  const client = new Client({ name: "test", version: "1" });
  const requestInit = { headers: { Authorization: `Bearer ${key}` } };
  await client.connect(new StreamableHTTPClientTransport(new URL(url), { requestInit }));
  onTestFinished(() => client.close());
  return client;
}

function post({ url, key }: DesignToolsConnection, body: string, method = "POST"): Promise<Response> {
  const headers = { Authorization: `Bearer ${key}` };
  return fetch(url, { method, headers, ...(method === "POST" && { body }) });
}

beforeEach(() => {
  home = fs.realpathSync(fs.mkdtempSync(join(tmpdir(), "orvane-tools-")));
  folder = join(home, "shop");
  secrets = new Map();
  fs.mkdirSync(join(folder, "design"), { recursive: true });
  const artboards = [{ id: "home", name: "Home" }, { id: "about" }];
  fs.writeFileSync(
    join(folder, "design/design.json"),
    serializeManifest({ pages: [{ id: "page", name: "Site", artboards }] }),
  );
});
afterEach(() => fs.rmSync(home, { recursive: true }));

test("an MCP client lists and views the boards", async () => {
  const { store, server } = newRun();
  await expect(server.connection(folder)).rejects.toThrow("Open that folder from Design mode first");
  await store.adopt(folder);
  const client = await openClient(await server.connection(folder));
  expect((await client.listTools()).tools.map(({ name }) => name)).toEqual(["canvas_list", "canvas_view"]);
  expect((await client.callTool({ name: "canvas_list" })).content).toEqual([
    {
      type: "text",
      text: [
        'Page "Site"',
        '- home "Home" 1440x900 at 0,0 (design/artboards/home.json) · 4 problems: one; two; three',
        '- about "about" 1440x900 at 0,0 (design/artboards/about.json)',
      ].join("\n"),
    },
  ]);
  expect(await client.callTool({ name: "canvas_view", arguments: { board: " HOME " } })).toMatchObject({
    content: [{ text: expect.stringContaining(REPORT) }, { type: "image", data: "iVBORw==", mimeType: "image/png" }],
  });
  expect(await client.callTool({ name: "canvas_view", arguments: { board: "about" } })).toMatchObject({
    content: [{ text: expect.stringContaining("It can't be shown: The artboard file is missing") }],
  });
  expect(await client.callTool({ name: "canvas_view", arguments: { board: "nowhere" } })).toEqual({
    isError: true,
    content: [{ type: "text", text: 'No artboard "nowhere". Boards: home "Home", about "about".' }],
  });
  expect(await client.callTool({ name: "canvas_view", arguments: { board: "signUp" } })).toMatchObject({
    content: [{ text: expect.stringContaining("only lowercase letters, digits and dashes") }],
  });
  fs.rmSync(join(folder, "design/design.json"));
  expect(await client.callTool({ name: "canvas_list" })).toMatchObject({ isError: true });
});

test("the next run finds a recent design by its path, until the key is reset", async () => {
  const first = newRun();
  await first.store.adopt(folder);
  const { url, key } = await first.server.connection(folder);
  secrets.delete("design.tools.port"); // The first server still occupies the port.
  const second = newRun();
  await second.server.start();
  const moved = new URL(url);
  moved.port = secrets.get("design.tools.port") ?? "";
  const client = await openClient({ name: "", url: moved.href, key });
  expect((await client.callTool({ name: "canvas_list" })).isError).toBeUndefined();

  await second.server.resetKey();
  const { url: newUrl, key: newKey } = await second.server.connection(folder);
  const attempts = [moved.href, newUrl].flatMap((address) =>
    [key, newKey].map((used) => ({ name: "", url: address, key: used })),
  );
  expect(await Promise.all(attempts.map(async (attempt) => (await post(attempt, PING)).status))).toEqual([
    404, 404, 404, 200,
  ]);
});

test("agents outside the app can still connect after a start with a locked keyring", async () => {
  const first = newRun();
  await first.store.adopt(folder);
  const { key } = await first.server.connection(folder);
  secrets.delete("design.tools.port"); // The first server still occupies the port.
  const unlockedLate = newRun(1);
  await unlockedLate.store.adopt(folder);
  expect((await unlockedLate.server.connection(folder)).key).toBe(key);

  const before = new Map(secrets);
  const locked = newRun(Number.POSITIVE_INFINITY);
  await locked.store.adopt(folder);
  expect((await post(await locked.server.connection(folder), PING)).status).toBe(200);
  expect(secrets).toEqual(before);
});

test("a program that has taken the port, and with it the key, has no access", async () => {
  const first = newRun();
  await first.store.adopt(folder);
  const stolen = await first.server.connection(folder);
  const second = newRun(); // The first server still occupies the port.
  await second.server.start();
  const moved = new URL(stolen.url);
  moved.port = secrets.get("design.tools.port") ?? "";
  expect(moved.href).not.toBe(stolen.url);
  expect((await post({ ...stolen, url: moved.href }, PING)).status).toBe(404);
  await second.store.adopt(folder);
  expect((await post(await second.server.connection(folder), PING)).status).toBe(200);
});

test.runIf(process.platform === "linux" && process.getuid?.() === 0)(
  "another user of the computer has no access, even with the key",
  async () => {
    const { store, server } = newRun();
    await store.adopt(folder);
    const { url, key } = await server.connection(folder);
    const init = JSON.stringify({ method: "POST", headers: { Authorization: `Bearer ${key}` }, body: PING });
    const script = `fetch(${JSON.stringify(url)}, ${init}).then(({ status }) => console.log(status))`;
    const statusFor = async (uid: number) =>
      (await promisify(execFile)(process.execPath, ["-e", script], { uid, cwd: "/" })).stdout.trim();
    expect([await statusFor(0), await statusFor(65_534)]).toEqual(["200", "404"]);
  },
);

test("refuses what is not a request of an agent with the key", async () => {
  const { store, server } = newRun();
  await store.adopt(folder);
  const connection = await server.connection(folder);
  const ping = JSON.parse(PING);
  const notification = { jsonrpc: "2.0", method: "notifications/initialized" };
  const statusOf = async (response: Promise<Response>) => (await response).status;

  expect(await statusOf(post({ ...connection, key: "x" }, "{}"))).toBe(404);
  expect(await statusOf(post({ ...connection, url: connection.url.replace(/.$/, "x") }, "{}"))).toBe(404);
  expect(await statusOf(post({ ...connection, url: `${connection.url}?a` }, "{}"))).toBe(404);
  expect(await statusOf(post(connection, "", "GET"))).toBe(405);
  expect(await statusOf(post(connection, "{"))).toBe(400);
  expect(await statusOf(post(connection, JSON.stringify([notification])))).toBe(202);
  expect(await (await post(connection, JSON.stringify([ping, notification]))).json()).toHaveLength(1);
  expect(await (await post(connection, JSON.stringify({ ...ping, method: "x" }))).json()).toMatchObject({
    error: { code: -32601, message: "Method not found: x" },
  });
  await expect(post(connection, " ".repeat(2_000_000))).rejects.toThrow();
  expect(await statusOf(post(connection, PING))).toBe(200);
});
