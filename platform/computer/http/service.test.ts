import crypto from "node:crypto";
import { type IncomingMessage, request } from "node:http";
import { syncBuiltinESMExports } from "node:module";
import type { Duplex } from "node:stream";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import type { Computer } from "../computer";
import { canSandbox, startComputers, type TestedComputers } from "../start-for-tests";

/**
 * A test server that responds with its argument, the URL and any credentials it received, and echoes socket data. No
 * other test may use its port: without a sandbox, all computers share their ports.
 */
const SERVER = `
  require("http").createServer(({ url, headers, socket }, answer) => {
      if (url === "/switch") return socket.write("HTTP/1.1 101 Unasked\\r\\nconnection: upgrade\\r\\nupgrade: x\\r\\n\\r\\n");
      answer.setHeader("clear-site-data", JSON.stringify("storage"));
      answer.end([process.argv[1], url, headers.authorization, headers.cookie].filter(Boolean).join(" "));
    })
    .on("upgrade", (_, socket) => {
      socket.write("HTTP/1.1 101 Switching Protocols\\r\\nconnection: upgrade\\r\\nupgrade: echo\\r\\n\\r\\n");
      socket.pipe(socket);
    })
    .listen(3210, () => console.log("ready"));`;

let service: TestedComputers;
beforeAll(async () => {
  service = await startComputers((_, path) =>
    path === "/event" ? new Response(new ReadableStream()) : new Response(`agent ${path}`),
  );
});
afterAll(() => service.stop());

async function startComputer(): Promise<Computer> {
  const computer = service.computers.create("ada");
  await computer.wake();
  return computer;
}

test("only the owner can access a computer, and only while it runs", async () => {
  const computer = service.computers.create("ada");
  const statusFor = async (user: string, path: string) =>
    (await service.fetchAs(user, `${computer.id}/8000/${path}`)).status;
  expect(await statusFor("ada", "session")).toBe(503);
  await computer.wake();
  for (const path of ["session", "file"]) {
    expect([await statusFor("ada", path), await statusFor("bob", path), await statusFor("", path)]).toEqual([
      200, 404, 401,
    ]);
  }
  expect(await (await service.fetchAs("ada", `${computer.id}/8000/a%2Fb?c`)).text()).toBe("agent /a%2Fb");
  await computer.sleep();
  expect(await statusFor("ada", "file")).toBe(503);
});

test("the agent of a computer whose id begins with the agent's port can be reached", async () => {
  const randomBytes = vi.spyOn(crypto, "randomBytes").mockImplementationOnce(() => Buffer.from("8000ab", "hex"));
  syncBuiltinESMExports();
  const { id } = await startComputer();
  randomBytes.mockRestore();
  syncBuiltinESMExports();
  expect(id).toBe("8000ab");
  expect(await (await service.fetchAs("ada", `${id}/8000/session`)).text()).toBe("agent /session");
});

test("an uploaded file comes back byte for byte, under any name", async () => {
  const { id } = await startComputer();
  const bytes = Uint8Array.from({ length: 300_000 }, (_, index) => (index * index) % 251);
  const name = `it's "1" #2 100%.bin`;
  const form = new FormData();
  form.append("path", "/workspace/uploads");
  form.append("filename", name);
  form.append("file", new File([bytes], name));
  const stored = await service.fetchAs("ada", `${id}/8000/file/upload`, { method: "POST", body: form });
  expect(await stored.json()).toEqual([{ path: `/workspace/uploads/${name}`, size: bytes.length }]);
  const raw = await service.fetchAs("ada", `${id}/8000/file/raw?path=${encodeURIComponent(`uploads/${name}`)}`);
  expect(Buffer.from(await raw.arrayBuffer()).equals(bytes)).toBe(true);
  // Without this header, an SVG file opened as a page could run scripts on the platform's origin.
  expect(raw.headers.get("content-security-policy")).toBe("sandbox");
  expect(raw.headers.get("x-content-type-options")).toBe("nosniff");
});

test("listing a folder marks what Git ignores, and runs no program that the repository's settings name", async () => {
  const computer = await startComputer();
  await computer.run(`git init && echo '*.log' >.gitignore && touch a.log && git add .gitignore
    git config core.fsmonitor 'touch ran; false' && git update-index --fsmonitor; rm -f ran`);
  const getFile = async (query: string) => (await service.fetchAs("ada", `${computer.id}/8000/file${query}`)).json();
  expect(await getFile("?path=.")).toContainEqual(expect.objectContaining({ name: "a.log", ignored: true }));
  expect(await getFile("/status")).toContainEqual({ path: ".gitignore", status: "added" });
  expect(await computer.files.exists("ran")).toBe(false);
});

test.runIf(await canSandbox())("two computers serve pages and sockets on the same port", async () => {
  const one = await startComputer();
  const two = await startComputer();
  // A bot starts a server in the background, and the app shows its page at once.
  const early = send({ host: hostOf(one, 3210), "sec-fetch-dest": "iframe" }, "/early");
  await Promise.all([serve(one, "one"), serve(two, "two")]);
  expect(await text(await early)).toBe("one /early");
  expect(await text(await ask(one, 3210, "/a?b"))).toBe("one /a?b");
  const page = await ask(two, 3210, "/");
  expect(await text(page)).toBe("two /");
  // A referrer would show the computer's id, which gives access, to every site that the page uses.
  expect(page.headers["referrer-policy"]).toBe("same-origin");

  const upgrade = { host: hostOf(two, 3210), connection: "upgrade", upgrade: "echo" };
  const socket = await new Promise<Duplex>((resolve) =>
    sendRequest(upgrade, "/")
      .once("upgrade", (_, joined) => resolve(joined))
      .end(),
  );
  socket.write("hello");
  expect(String(await new Promise((resolve) => socket.once("data", resolve)))).toBe("hello");
  socket.destroy();

  expect((await ask(one, 3211, "/")).statusCode).toBe(502);
  for (const port of [8000, 99_999]) expect((await ask(one, port, "/")).statusCode).toBe(404);
});

test("a preview on the platform's origin needs the owner's credentials, which are not forwarded", async () => {
  const computer = await startComputer();
  await serve(computer, "page");
  const path = `${computer.id}/3210/a`;
  expect([(await service.fetchAs("", path)).status, (await service.fetchAs("bob", path)).status]).toEqual([401, 404]);
  const response = await service.fetchAs("ada", path);
  expect(await response.text()).toBe("page /a");
  expect(response.headers.get("clear-site-data")).toBe(null);
  expect((await service.fetchAs("ada", `${computer.id}/3210/switch`)).status).toBe(502);
  expect(await (await service.fetchAs("", `${path}?token=ada&b=c`)).text()).toBe("page /a?b=c");
  const signedIn = await service.fetchAs("ada", "auth", { method: "POST" });
  const cookie = signedIn.headers.get("set-cookie")?.split(";")[0] ?? "";
  expect(await (await service.fetchAs("", path, { headers: { cookie } })).text()).toBe("page /a");
  expect((await service.fetchAs("", `${computer.id}/8000/file`, { headers: { cookie } })).status).toBe(401);

  const asPage = { cookie, "sec-fetch-mode": "navigate", host: `127.0.0.1:${service.port}` };
  const { location } = (await send(asPage, `/v1/p/${path}`)).headers;
  expect(location).toBe(`http://p3210-${computer.id}.localhost:${service.port}/a`);
});

test("a terminal can be resized, sends much output in few messages, and closes its socket when deleted", async () => {
  const { id } = await startComputer();
  const terminals = `${id}/8000/zendrel/pty`;
  const made = await service.fetchAs("ada", terminals, { method: "POST", body: JSON.stringify({ cwd: "/tmp" }) });
  const terminal = await made.json();
  expect(terminal).toMatchObject({ id: expect.stringMatching(/^zpty_/), cwd: "/tmp" });
  const size = JSON.stringify({ size: { cols: 99, rows: 33 } });
  await service.fetchAs("ada", `${terminals}/${terminal.id}`, { method: "PATCH", body: size });

  const address = `ws://127.0.0.1:${service.port}/v1/p/${terminals}/${terminal.id}/connect?token=`;
  const refused = new WebSocket(`${address}bob`);
  expect(String(await new Promise((resolve) => refused.once("error", resolve)))).toContain("404");
  const screen = new WebSocket(`${address}ada`);
  let messages = 0;
  const seen = new Promise<void>((resolve) => {
    let shown = "";
    screen.on("message", (piece) => {
      messages += 1;
      shown = (shown + piece).slice(-1000);
      if (/\/tmp\s+33 99/.test(shown)) resolve();
    });
  });
  await new Promise((resolve) => screen.once("open", resolve));
  const startedAt = Date.now();
  screen.send(Buffer.from("yes | head -c 3000000; pwd; stty size; top\r"));
  await seen;
  expect(messages).toBeLessThan(10 + (Date.now() - startedAt) / 5);
  const closed = new Promise((resolve) => screen.once("close", resolve));
  await service.fetchAs("ada", `${terminals}/${terminal.id}`, { method: "DELETE" });
  await closed;
});

test("signing out closes the open terminals, event streams and preview sockets", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const computer = service.computers.create("eve");
  await computer.wake();
  await serve(computer, "page");
  const terminals = `${computer.id}/8000/zendrel/pty`;
  const { id } = await (await service.fetchAs("eve", terminals, { method: "POST", body: "{}" })).json();
  const terminal = new WebSocket(`ws://127.0.0.1:${service.port}/v1/p/${terminals}/${id}/connect?token=eve`);
  await new Promise((resolve) => terminal.once("open", resolve));
  const headers = { host: `127.0.0.1:${service.port}`, connection: "upgrade", upgrade: "echo" };
  const preview = await new Promise<Duplex>((resolve) =>
    sendRequest(headers, `/v1/p/${computer.id}/3210/?token=eve`)
      .once("upgrade", (_, socket) => resolve(socket))
      .end(),
  );
  const events = await service.fetchAs("eve", `${computer.id}/8000/event`);
  const closed = Promise.all([
    new Promise((resolve) => terminal.once("close", resolve)),
    new Promise((resolve) => preview.on("error", () => {}).once("close", resolve)),
    events.text().catch(() => "cut"),
  ]);
  vi.advanceTimersByTime(60_000);
  expect(terminal.readyState).toBe(WebSocket.OPEN);
  service.signOut("eve");
  vi.advanceTimersByTime(60_000);
  await closed;
});

function serve(computer: Computer, word: string): Promise<unknown> {
  return new Promise((onOutput) => computer.run(`node -e '${SERVER}' ${word}`, { inBackground: true, onOutput }));
}

function ask(computer: Computer, port: number, path: string): Promise<IncomingMessage> {
  return send({ host: hostOf(computer, port) }, path);
}

/** Uses `http.request`, because `fetch` overrides some headers and may not resolve `p<port>-<id>.localhost`. */
function send(headers: Record<string, string>, path: string): Promise<IncomingMessage> {
  return new Promise((resolve) => sendRequest(headers, path).once("response", resolve).end());
}

function sendRequest(headers: Record<string, string>, path: string) {
  return request({ host: "127.0.0.1", port: service.port, path, headers });
}

function hostOf(computer: Computer, port: number): string {
  return `p${port}-${computer.id}.localhost:${service.port}`;
}
