import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Hono } from "hono";
import { afterAll, expect, test, vi } from "vitest";
import type { SignedIn } from "../accounts/signed-in";
import { createTopLevelFolders, filesIn } from "../computer/files/folder-files";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { openMarketplace } from "./service";

const folder = mkdtempSync(join(tmpdir(), "marketplace-"));
const startThread = vi.fn(() => "session");
const platform = {
  records: (name, schema) => openCollection(join(folder, "records"), name, schema),
} as Platform;
const marketplace = openMarketplace(platform, { startThread });
const workspace = filesIn(folder);
createTopLevelFolders(folder);

const file = (target: string, content: unknown = "x") => ({ target, content });
const item = (name: string, fields: object) => ({ name, type: "registry:skill", ...fields });
const REGISTRY = {
  items: [
    item("one", {
      title: "One",
      dependencies: ["two"],
      files: [file("a.md", ["1", "2"])],
      capabilities: { tools: [] },
    }),
    item("two", { dependencies: ["one", "missing"], files: [file("b.md")], capabilities: { secrets: ["KEY"] } }),
    ...["../out.md", "/etc/passwd", "a/../../b", ".zendrel/Memory/MEMORY.md", ".zendrel/memory"].map((target, index) =>
      item(`bad-${index}`, { files: [file(target)] }),
    ),
    "nonsense",
  ],
};

/** Responds to the pending requests for `/registry.json`. Other requests immediately get an invalid response. */
let release = () => {};
const released = new Promise<void>((resolve) => {
  release = resolve;
});
const server = createServer(async ({ url }, response) => {
  if (url !== "/registry.json") return response.end("<html>");
  await released;
  response.end(JSON.stringify(REGISTRY));
}).listen(0, "127.0.0.1");

afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true, force: true });
});

async function call(method: string, path: string, body?: object, userId = "ada") {
  const app = new Hono<SignedIn>();
  app.use(async (context, next) => {
    context.set("user", { userId } as SignedIn["Variables"]["user"]);
    context.set("project" as never, { projectId: "p", ownerId: userId, agent: { name: "general" } } as never);
    await next();
  });
  if (marketplace.api) app.route("/", marketplace.api);
  const headers = { "content-type": "application/json" };
  const response = await app.request(path, { method, headers, body: JSON.stringify(body) });
  return { status: response.status, body: await response.json() };
}

test("what the platform ships can be found, and every item installs", async () => {
  for (const address of ["orvane/office", "orvane/makers"]) await call("POST", "/marketplace/sources", { address });
  await vi.waitFor(async () => expect((await call("GET", "/marketplace/items")).body.loading).toBe(false));
  const { items, total } = (await call("GET", "/marketplace/items")).body;
  expect(total).toBeGreaterThanOrEqual(12);
  for (const { id, type } of items) {
    const { files } = await marketplace.install("ada", id, workspace);
    expect(files).not.toEqual([]);
    // The bot's other threads receive only the files in this folder.
    const notShared = files.filter((path) => !path.startsWith(".zendrel/opencode/skills/"));
    if (type === "registry:skill") expect(notShared).toEqual([]);
  }
  const [skill, copy, secondCopy] = ["SKILL.md", "SKILL.previous.md", "SKILL.previous-2.md"].map(
    (name) => `.zendrel/opencode/skills/weekly-review/${name}`,
  );
  await workspace.write(String(skill), "The user's");
  const again = () => marketplace.install("ada", "essentials/weekly-review", workspace);
  expect((await again()).files).toEqual([skill, copy]);
  expect((await again()).files).toEqual([skill]);
  await workspace.write(String(skill), "Edited again");
  expect((await again()).files).toEqual([skill, secondCopy]);
  expect(String(await workspace.read(String(copy)))).toBe("The user's");
  const { body: found } = await call("GET", "/marketplace/items?query=Weekly%20review&limit=1");
  expect(found).toMatchObject({ items: [{ id: "essentials/weekly-review", fileCount: 1 }], hasMore: false });
  expect((await call("GET", "/marketplace/marketplaces/featured")).body.featured).toMatchObject([
    { added: true },
    { added: true },
  ]);
  expect((await call("GET", "/marketplace/items?source=office&limit=2&offset=2")).body.items).toHaveLength(2);
});

test("a slow registry's items appear once it has answered; what could leave the workspace is left out", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const broken = [`${address}/broken`, "http://127.0.0.1:1"];
  for (const source of [address, ...broken]) await call("POST", "/marketplace/sources", { address: source });
  expect((await call("POST", "/marketplace/sources", { address: "file:///etc" })).status).toBe(400);
  await vi.waitFor(async () => expect((await call("GET", "/marketplace/items")).body.pending).toBe(1));
  release();
  await vi.waitFor(async () => expect((await call("GET", "/marketplace/items")).body.pending).toBe(0));
  expect(warn.mock.calls.filter(([text]) => String(text).includes("could not be loaded"))).toHaveLength(2);

  const { items } = (await call("GET", "/marketplace/items?query=registry:skill%20127")).body;
  expect(items.map(({ name }: { name: string }) => name)).toEqual(["one", "two"]);
  const [{ id }] = items;
  const { body: detail } = await call("GET", `/marketplace/items/${encodeURIComponent(id)}`);
  expect(detail).toMatchObject({ dependencyItems: [{ name: "two" }], files: [{ target: "a.md" }] });
  expect(await marketplace.install("ada", id, workspace)).toMatchObject({ files: ["b.md", "a.md"], secrets: ["KEY"] });
  expect(String(await workspace.read("a.md"))).toBe("1\n2\n");
  // Another account can neither find nor install items from this account's registries.
  expect((await call("GET", "/marketplace/items?query=127", undefined, "eve")).body.total).toBe(0);
  expect((await call("GET", `/marketplace/items/${encodeURIComponent(id)}`, undefined, "eve")).status).toBe(404);
  await expect(marketplace.install("eve", id, workspace)).rejects.toThrow("There is no");
  await workspace.write("a.md", "The user's");
  await marketplace.install("ada", id, workspace);
  expect(String(await workspace.read("a.md"))).toBe("The user's");
});

test("an item is installed by the bot, in a thread of its own", async () => {
  const path = "/projects/p/marketplace/install-session";
  expect((await call("POST", path, { id: "essentials/weekly-review" })).body).toEqual({ session_id: "session" });
  expect(startThread).toHaveBeenCalledWith(
    expect.objectContaining({ initialPrompt: 'Add "essentials/weekly-review" from the marketplace', ownerId: "ada" }),
  );
  expect((await call("POST", path, { id: "essentials/nothing" })).status).toBe(404);
});

test("a registry of long chains and lists does not stop the platform", async () => {
  const count = 9_000;
  const names = Array.from({ length: count }, (_, index) => `i${index}`);
  const description = "a".padStart(100);
  const items = names.map((name, index) =>
    item(name, { description, dependencies: index === 0 ? names : [`i${index + 1}`] }),
  );
  const large = createServer((_, response) => response.end(JSON.stringify({ items }))).listen(0, "127.0.0.1");
  await once(large, "listening");
  const address = `http://127.0.0.1:${(large.address() as AddressInfo).port}`;
  await call("POST", "/marketplace/sources", { address });
  const first = await vi.waitFor(async () => {
    const { body } = await call("GET", "/marketplace/items?query=i0");
    expect(body.items).toHaveLength(1);
    return body.items[0];
  });
  const before = process.cpuUsage();
  const { dependencyItems } = (await call("GET", `/marketplace/items/${encodeURIComponent(first.id)}`)).body;
  expect(dependencyItems).toHaveLength(count - 1);
  const tooLong = { address: `http://${"/".repeat(100_000)}x` };
  expect((await call("POST", "/marketplace/sources", tooLong)).status).toBe(400);
  expect((await call("GET", `/marketplace/items?query=${"a+".repeat(5000)}`)).status).toBe(200);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(3000);
  large.close();
});
