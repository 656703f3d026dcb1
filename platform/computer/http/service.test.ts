import { get } from "node:http";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, expect, test } from "vitest";
import { WebSocket } from "ws";
import type { Computer } from "../computer";
import { startComputers, type TestedComputers } from "../start-for-tests";

let service: TestedComputers;
beforeAll(async () => {
  service = await startComputers((_, path) => new Response(`agent ${path}`));
});
afterAll(() => service.stop());

async function awake(): Promise<Computer> {
  const computer = service.computers.create("ada");
  await computer.wake();
  return computer;
}

test("only its owner reaches a computer, and only while it runs", async () => {
  const { id } = service.computers.create("ada");
  const statusFor = async (person: string, path = "session/1") =>
    (await service.ask(person, `${id}/8000/${path}`)).status;
  expect(await statusFor("ada")).toBe(503);
  await service.computers.byId(id)?.wake();
  expect([await statusFor("ada"), await statusFor("bob"), await statusFor("")]).toEqual([200, 404, 401]);
  expect([await statusFor("bob", "file"), await statusFor("", "file")]).toEqual([404, 401]);
  expect(await (await service.ask("ada", `${id}/8000/a%2Fb?c`)).text()).toBe("agent /a%2Fb");
});

test("an uploaded file comes back byte for byte, under any name", async () => {
  const { id } = await awake();
  const bytes = Uint8Array.from({ length: 300_000 }, (_, index) => (index * index) % 251);
  const name = "it's \"1\" #2 100%.bin";
  const form = new FormData();
  form.append("path", "/workspace/uploads");
  form.append("filename", name);
  form.append("file", new File([bytes], name));
  const stored = await (await service.ask("ada", `${id}/8000/file/upload`, { method: "POST", body: form })).json();
  expect(stored).toEqual([{ path: `/workspace/uploads/${name}`, size: bytes.length }]);
  const raw = await service.ask("ada", `${id}/8000/file/raw?path=${encodeURIComponent(`uploads/${name}`)}`);
  expect(Buffer.from(await raw.arrayBuffer()).equals(bytes)).toBe(true);
});

test("two computers serve pages and sockets on the same port", async () => {
  const pages = await Promise.all(
    ["one", "two"].map(async (word) => {
      const computer = await awake();
      await computer.run(`node -e 'http.createServer((q, a) => a.end("${word} " + q.url)).listen(3000)'`, { inBackground: true });
      return computer.id;
    }),
  );
  await new Promise((r) => setTimeout(r, 300));
  for (const id of pages) {
    const answer = await new Promise<string>((resolve) => get({ port: service.port, host: "127.0.0.1", path: "/x?y", headers: { host: `p3000-${id}.localhost:${service.port}` } }, (a) => resolve(text(a))));
    console.log(answer);
  }
});

test("terminal", async () => {
  const { id } = await awake();
  const made = await (await service.ask("ada", `${id}/8000/zendrel/pty`, { method: "POST", body: JSON.stringify({ cwd: "/workspace", env: { PS1: "$ " } }) })).json();
  console.log(made);
  const socket = new WebSocket(`ws://127.0.0.1:${service.port}/v1/p/${id}/8000/zendrel/pty/${made.id}/connect?token=ada`);
  let seen = "";
  socket.on("message", (m) => { seen += m; });
  await new Promise((r) => socket.on("open", r));
  const resized = await service.ask("ada", `${id}/8000/zendrel/pty/${made.id}`, { method: "PATCH", body: JSON.stringify({ size: { cols: 99, rows: 33 } }) });
  socket.send(Buffer.from("stty size; sleep 99 & top\r"));
  await new Promise((r) => setTimeout(r, 500));
  console.log(resized.status, seen.slice(0, 300));
  await service.ask("ada", `${id}/8000/zendrel/pty/${made.id}`, { method: "DELETE" });
  await new Promise((r) => socket.on("close", r));
  console.log((await service.computers.byId(id)!.run("ps ax")).output);
});
