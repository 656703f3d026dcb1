import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { networkInterfaces, tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, onTestFinished, test, vi } from "vitest";
import { startComputers } from "../computer/start-for-tests";
import type { ToolContext } from "./tools/tool";
import { createWebFetchTool } from "./tools/web-fetch";
import { openWeb, type WebFetcher } from "./web";

vi.mock("node:dns/promises", async (original) => {
  const { lookup } = await original<typeof import("node:dns/promises")>();
  return { lookup: (name: string) => lookup(name === "loopback.example" ? "127.0.0.1" : name, { all: true }) };
});

const onHostRequest = vi.fn();
const hostService = createServer((_, response) => response.end(onHostRequest())).listen(0);
await once(hostService, "listening");
const service = await startComputers();
const computer = service.computers.create("ada");
const { signal } = new AbortController();
afterAll(async () => {
  hostService.close();
  await service.stop();
});

const ownAddresses = Object.values(networkInterfaces()).flatMap((entries = []) =>
  entries.filter(({ family }) => family === "IPv4").map(({ address }) => address),
);

test.each(["[::ffff:0:0]", "[::]", "0", "loopback.example", ...ownAddresses])(
  "the host's services cannot be reached through %s, even after a redirect",
  async (host) => {
    const address = `http://${host}:${(hostService.address() as AddressInfo).port}/`;
    const fetchUrl = openWeb(service.computers, {
      hostName: "site.example",
      respond: () => Response.redirect(address),
    });
    for (const url of [address, "https://site.example/"])
      await fetchUrl(new URL(url), computer, signal).catch(() => {});
    expect(onHostRequest).not.toHaveBeenCalled();
  },
);

async function serveFolder(folder: string, cwd: string): Promise<number> {
  const free = createServer().listen(0);
  await once(free, "listening");
  const { port } = free.address() as AddressInfo;
  await new Promise((closed) => free.close(closed));
  const script = join(import.meta.dirname, "serve-folder.mjs");
  const server = spawn(process.execPath, [script, folder, "--port", String(port)], { cwd });
  onTestFinished(() => void server.kill());
  await once(server.stdout, "data");
  return port;
}

test("a folder that is served on the user's computer can't be read from the network", async () => {
  const port = await serveFolder(".", import.meta.dirname);
  const hosts = ["localhost", ...ownAddresses.filter((address) => !address.startsWith("127."))];
  const reads = hosts.map((host) => fetch(`http://${host}:${port}/web.ts`).then(({ ok }) => ok));
  const results = await Promise.allSettled(reads);
  expect(results.map(({ status }) => status)).toEqual(["fulfilled", ...hosts.slice(1).map(() => "rejected")]);
});

test("the web server for a folder does not follow links to private files", async () => {
  const home = await mkdtemp(join(tmpdir(), "served-"));
  onTestFinished(() => rm(home, { recursive: true }));
  const site = join(home, "site");
  await mkdir(join(site, "node_modules/.pnpm"), { recursive: true });
  for (const file of ["key", "site/.env", "site/node_modules/.pnpm/a.js"]) await writeFile(join(home, file), file);
  const links = {
    "outside.txt": join(home, "key"),
    home: home,
    "settings.txt": ".env",
    "a.js": "node_modules/.pnpm/a.js",
  };
  for (const [name, target] of Object.entries(links)) await symlink(target, join(site, name));
  await symlink("site", join(home, "current"));
  const port = await serveFolder("current", home);
  const statusOf = async (path: string) => (await fetch(`http://localhost:${port}/${path}`)).status;
  const paths = ["outside.txt", "home/key", "settings.txt", "a.js"];
  expect(await Promise.all(paths.map(statusOf))).toEqual([404, 404, 404, 200]);

  // The served link can be changed to another folder, for example to publish a new build.
  await mkdir(join(home, "next"));
  await writeFile(join(home, "next/b.js"), "");
  await rm(join(home, "current"));
  await symlink("next", join(home, "current"));
  expect(await statusOf("b.js")).toBe(200);
});

test("only the start of a large page is downloaded", async () => {
  let pieces = 0;
  const body = new ReadableStream({
    pull: (controller) => (++pieces > 500 ? controller.close() : controller.enqueue(Buffer.alloc(65_536, "a"))),
  });
  const context: Partial<ToolContext> = { computer, signal, allow: async () => {} };
  await createWebFetchTool(async () => new Response(body)).use({ url: "large.example" }, context as ToolContext);
  expect(pieces).toBeLessThan(10);
});

test.each<[string, WebFetcher]>([
  [
    "endless.example",
    async (_address, _computer, signal) =>
      new Response(
        new ReadableStream({
          start: (controller) => signal.addEventListener("abort", () => controller.error(signal.reason)),
        }),
      ),
  ],
  [
    "localhost:3000",
    openWeb(
      { ...service.computers, handlerForHost: () => () => new Response(new ReadableStream()) },
      { hostName: "site.example", respond: () => new Response() },
    ),
  ],
])("fetching a page of %s that never finishes loading fails with a timeout", async (url, fetchUrl) => {
  const soon = AbortSignal.timeout(50);
  vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(soon);
  const context: Partial<ToolContext> = { computer, signal, allow: async () => {} };
  const reading = createWebFetchTool(fetchUrl).use({ url }, context as ToolContext);
  await expect(reading).rejects.toThrow(`${url} took longer than 30 seconds`);
});
