import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { afterAll, beforeEach, expect, test, vi } from "vitest";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import { openComputers } from "../computer/computers";
import { Faults } from "../faults/faults";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { openDeployments } from "./service";

const folder = mkdtempSync(join(tmpdir(), "deployments-"));
const faults = new Faults();
const platform: Platform = {
  folder,
  address: "http://127.0.0.1:4870",
  pageAddress: "",
  faults,
  authenticate: () => undefined,
  records: (name, schema) => openCollection(join(folder, "records"), name, schema),
};
const computers = openComputers(platform, () => () => new Response());
const thread = computers.create("ada", "p");
const projects = {
  findThread: (sessionId: string) =>
    sessionId === "t"
      ? { projectId: "p", computerId: thread.id, conversationId: null, title: "", ownerId: "ada", botName: "Bo" }
      : undefined,
  ownerIdOf: () => "ada",
  nameOf: () => "Bo",
};
/** Opens the service. A second call simulates a restart. */
const startService = (on = platform) =>
  openDeployments(on, computers, projects as Parameters<typeof openDeployments>[2]);
let deployments = startService();

beforeEach(() => void faults.replace({}));
afterAll(async () => {
  await deployments.stop?.();
  await computers.stop?.();
  rmSync(folder, { recursive: true, force: true });
});

async function call(method: string, path: string, body?: object) {
  const app = new Hono<SignedIn>();
  app.use("/projects/:projectId/*", async (context, next) => {
    context.set("user", { userId: "ada" } as User);
    context.set("project" as never, { projectId: context.req.param("projectId") } as never);
    await next();
  });
  app.onError((error, context) =>
    context.json({ message: error.message }, error instanceof HTTPException ? error.status : 500),
  );
  if (deployments.api) app.route("/", deployments.api);
  const headers = { "content-type": "application/json" };
  const response = await app.request(`/projects/p/apps${path}`, { method, headers, body: JSON.stringify(body) });
  return { status: response.status, body: await response.json() };
}

async function uploadFolder(slug: string, files: Readonly<Record<string, string>>) {
  for (const [name, text] of Object.entries(files)) await thread.files.write(`${slug}/${name}`, text);
  const { body } = await call("POST", "/archives/from-session", { slug, session_id: "t", path: slug });
  return { type: "tar", url: body.source_ref };
}

async function appOf(slug: string) {
  const { body } = await call("GET", "");
  return body.apps.find((app: { slug: string }) => app.slug === slug);
}

async function fetchDeployedPage(slug: string, path = "/"): Promise<string> {
  const { urls } = (await appOf(slug)).latest_deployment;
  const address = new URL(urls[0]);
  const response = await deployments.handlerForHost?.(address.hostname)?.(new Request(address.origin + path));
  return `${response?.status} ${await response?.text()}`;
}

test("a deployed folder stays as it was until the next deployment, also after a restart", async () => {
  await thread.files.write("site/.zendrel/memory/secret.md", "private");
  const source = await uploadFolder("site", {
    "index.html": "one",
    "docs/index.html": "docs",
    "sales/chart.html": "chart",
  });
  await call("POST", "", { slug: "site", source });
  expect((await call("POST", "/site/deploy", {})).body.deployment.status).toBe("active");
  await thread.files.write("site/index.html", "two");
  expect(await fetchDeployedPage("site")).toBe("200 one");
  expect(await fetchDeployedPage("site", "/docs")).toMatch(/^308/);
  expect(await fetchDeployedPage("site", "/sales/")).toMatch(/^404 .*no index\.html/);
  expect(await fetchDeployedPage("site", "/.zendrel/memory/secret.md")).toMatch(/^404/);
  await deployments.stop?.();
  deployments = startService();
  expect(await fetchDeployedPage("site")).toBe("200 one");

  await call("PATCH", "/site", { source: await uploadFolder("site", {}), enabled: true });
  expect((await appOf("site")).drift).toBe(true);
  await call("POST", "/site/deploy", {});
  expect(await fetchDeployedPage("site")).toBe("200 two");
  expect((await appOf("site")).drift).toBe(false);

  expect((await call("POST", "/site/stop", {})).body.deployment.status).toBe("stopped");
  expect(await fetchDeployedPage("site")).toBe("404 This site is offline.");
  await call("POST", "/site/deploy", {});
  expect(await fetchDeployedPage("site")).toBe("200 two");
  await call("DELETE", "/site");
  expect(await appOf("site")).toBeUndefined();
});

test("an earlier deployment that can't be deleted does not take the new one offline", async () => {
  await deployments.stop?.();
  const records: Platform["records"] = (name, schema) => {
    const remove = () => {
      throw new Error("busy");
    };
    return { ...platform.records(name, schema), ...(name === "app-archives" && { remove }) };
  };
  deployments = startService({ ...platform, records });
  await call("POST", "", { slug: "busy", source: await uploadFolder("busy", { "index.html": "one" }) });
  await call("POST", "/busy/deploy", {});
  await call("PATCH", "/busy", { source: await uploadFolder("busy", { "index.html": "two" }) });
  expect((await call("POST", "/busy/deploy", {})).status).toBe(200);
  expect(await fetchDeployedPage("busy")).toBe("200 two");
  await deployments.stop?.();
  deployments = startService();
});

test("a build runs with the app's variables; if it fails, the last good version stays online", async () => {
  const source = await uploadFolder("built", { "page.txt": "Hello" });
  const build = {
    command: 'mkdir dist; echo "$(cat page.txt) $GREETED" | tee dist/index.html; echo oops >&2',
    out_dir: null,
  };
  await call("POST", "", { slug: "built", source, build, env: { GREETED: "Ada's cat" } });
  await call("POST", "/built/deploy", {});
  expect(await fetchDeployedPage("built")).toBe("200 Hello Ada's cat\n");
  const { logs } = (await call("GET", "/built/logs")).body;
  expect(logs).toContainEqual({ created: expect.any(Number), type: "stdout", text: "Hello Ada's cat" });
  expect(logs).toContainEqual({ created: expect.any(Number), type: "stderr", text: "oops" });

  await call("PATCH", "/built", { build: { command: "exit 3", out_dir: null } });
  expect(await call("POST", "/built/deploy", {})).toEqual({
    status: 502,
    body: { message: "The build failed with exit code 3" },
  });
  expect((await appOf("built")).latest_deployment.status).toBe("failed");
  expect(await fetchDeployedPage("built")).toBe("200 Hello Ada's cat\n");
});

test.each([
  ["/leak"],
  ["/chain"],
  ["/folder/passwd"],
  ["/..%2f..%2fetc%2fpasswd"],
  ["/%2e%2e/%2e%2e/records/deployed-apps.jsonl"],
  ["/%ff"],
  ["/.env"],
  ["/settings.txt"],
])("a site does not serve %s", async (path) => {
  const links = [
    "mkdir -p dist/a/b/c",
    "ln -s /etc/passwd dist/leak",
    "ln -s /etc dist/folder",
    "ln -s ../../.. dist/a/b/c/up", // This link resolves to a path inside `dist`, so it is kept.
    "ln -s a/b/c/up/../../../../../../../../etc/passwd dist/chain",
    "echo home > dist/home.html",
    "ln -s home.html dist/index.html",
    "echo KEY=1 > dist/.env",
    "ln -s .env dist/settings.txt",
  ];
  if (!(await appOf("links"))) {
    const build = { command: links.join(" && "), out_dir: "dist" };
    await call("POST", "", { slug: "links", source: await uploadFolder("links", { a: "a" }), build });
    await call("POST", "/links/deploy", {});
  }
  expect(await fetchDeployedPage("links")).toBe("200 home\n");
  expect(await fetchDeployedPage("links", path)).toMatch(/^404/);
});

test("of three deployments at once only the last one goes on, until it is stopped", async () => {
  const source = await uploadFolder("raced", { "index.html": "one" });
  await call("POST", "", { slug: "raced", source, build: { command: "sleep 60", out_dir: null } });
  const deploy = () => call("POST", "/raced/deploy", {});
  const isBuilding = async () => expect((await appOf("raced")).latest_deployment.status).toBe("building");
  const first = deploy();
  await vi.waitFor(isBuilding, 20_000);
  const [second, third] = [deploy(), deploy()];
  const endsSoon = (deployment: Promise<unknown>) =>
    Promise.race([deployment.then(() => true), wait(20_000, false, { ref: false })]);
  expect([await endsSoon(first), await endsSoon(second)]).toEqual([true, true]);
  await vi.waitFor(isBuilding, 20_000);
  await call("POST", "/raced/stop", {});
  expect(await endsSoon(third)).toBe(true);
});

test("a build that never ends is ended, and a request does not wait for it", async () => {
  faults.replace({ deployWait: 100 });
  const source = await uploadFolder("endless", { "index.html": "a" });
  await call("POST", "", { slug: "endless", source, build: { command: "sleep 1000", out_dir: null } });
  expect((await call("POST", "/endless/deploy", {})).status).toBe(504);
  expect(["pending", "building"]).toContain((await appOf("endless")).latest_deployment.status);
  expect((await call("POST", "/endless/stop", {})).body.deployment.status).toBe("stopped");

  faults.replace({ buildTime: 300 });
  const { body } = await call("POST", "/endless/deploy", {});
  expect(body.message).toContain("took longer than");
});

test("a deployment that a crash interrupted has failed, and its build is gone", async () => {
  faults.replace({ deployWait: 0 });
  const source = await uploadFolder("crashed", { "index.html": "a" });
  await call("POST", "", { slug: "crashed", source, build: { command: "sleep 1000", out_dir: null } });
  await call("POST", "/crashed/deploy", {});
  await vi.waitFor(async () => expect((await appOf("crashed")).latest_deployment.status).toBe("building"));
  const crashed = deployments;
  deployments = startService();
  expect((await appOf("crashed")).latest_deployment).toMatchObject({
    status: "failed",
    error: expect.stringContaining("Deploy again"),
  });
  faults.replace({});
  await call("PATCH", "/crashed", { build: null });
  expect((await call("POST", "/crashed/deploy", {})).body.deployment.status).toBe("active");
  await crashed.stop?.();
});

test("refuses what cannot be deployed, and says why", async () => {
  const git = { type: "git", repo: "r", branch: null, root_path: null };
  await call("POST", "", { slug: "git", source: git });
  expect((await call("POST", "/git/deploy", {})).body.message).toContain("cannot deploy from a Git repository");
  await call("POST", "", { slug: "stolen", source: { type: "tar", url: "someone's" } });
  expect((await call("POST", "/stolen/deploy", {})).body.message).toContain("folder is gone");
  await call("PATCH", "/stolen", { enabled: false });
  expect((await call("POST", "/stolen/deploy", {})).status).toBe(409);
  const archive = { slug: "x", session_id: "t", path: "missing" };
  expect((await call("POST", "/archives/from-session", archive)).status).toBe(404);
  expect((await call("POST", "/archives/from-session", { ...archive, path: "../.." })).status).toBe(400);
  expect((await call("POST", "/archives/from-session", { ...archive, session_id: "theirs" })).status).toBe(404);
});

test("each folder of a bot keeps a site of its own, also if sites are renamed or deleted", async () => {
  const sites = {
    "blog/dist": "dist",
    "shop-dist": "shop-dist",
    "shop/dist": "shop-dist-2",
    課程: "site",
    講義: "site-2",
    實驗室: "site-3",
  };
  const publish = async (folder: string, text: string) => {
    await thread.files.write(`${folder}/index.html`, `${folder} ${text}`);
    await deployments.deployFolder("p", thread.id, `./${folder}/`);
  };
  for (const [folder, slug] of Object.entries(sites)) {
    await publish(folder, "one");
    await call("PATCH", `/${slug}`, { name: `我的${folder}` });
  }
  await call("DELETE", "/dist");
  await call("DELETE", "/site");
  const [, ...left] = Object.entries(sites).filter(([, slug]) => slug !== "site");
  for (const [folder] of left) await publish(folder, "two");
  for (const [folder, slug] of left) expect(await fetchDeployedPage(slug)).toBe(`200 ${folder} two`);
  expect([await appOf("dist"), await appOf("site")]).toEqual([undefined, undefined]);
});
