import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Hono } from "hono";
import { afterAll, beforeEach, expect, test, vi } from "vitest";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import { openAuditTrail } from "../audit/audit-trail";
import type { InProject } from "../projects/project-routes";
import { openCollection } from "../records/collection";
import type { CallControl, ConnectorGrant } from "./bot-connectors";
import { openConnectors } from "./service";

const ADDRESS = "http://127.0.0.1:4870";
const folder = mkdtempSync(join(tmpdir(), "connectors-"));
afterAll(() => rmSync(folder, { recursive: true }));

let grant: ConnectorGrant;
let members: string[];
let allow: CallControl["allow"];
beforeEach(() => {
  rmSync(join(folder, "records"), { recursive: true, force: true });
  grant = "all";
  members = ["ada"];
  allow = vi.fn(async () => undefined);
});

/** Opens the service with the existing records, as after a restart. */
function startService(userId = "ada") {
  const records: Parameters<typeof openConnectors>[0]["records"] = (name, schema) =>
    openCollection(join(folder, "records"), name, schema);
  const connectors = openConnectors(
    { records, folder, address: ADDRESS },
    {
      requireProject: (context, next) => {
        context.set("project", { projectId: context.req.param("projectId") } as InProject["Variables"]["project"]);
        return next();
      },
      nameOf: () => "Juno",
      isBotAccessibleTo: (_, id) => members.includes(id),
      connectorGrantOf: () => grant,
    },
    openAuditTrail(records),
  );
  const site = new Hono<SignedIn>();
  site.use("/projects/:projectId/*", (context, next) => {
    context.set("project" as never, { projectId: context.req.param("projectId") } as never);
    return next();
  });
  site.use((context, next) => {
    context.set("user", { userId } as User);
    return next();
  });
  if (connectors.api) site.route("/", connectors.api);
  if (connectors.pages) site.route("/", connectors.pages);
  const request = async (method: string, path: string, json?: object) => {
    const headers = { "content-type": "application/json" };
    const response = await site.request(path, { method, ...(json && { body: JSON.stringify(json), headers }) });
    return { status: response.status, body: await response.json() };
  };
  return {
    request,
    connect: async (alias: string, project = "p") => {
      const path = `/connectors/projects/${project}/connectors/notion/connect`;
      return String((await request("POST", path, { alias })).body.connectUrl).replace(ADDRESS, "");
    },
    isFinished: async () =>
      (await request("POST", "/connectors/projects/p/connectors/notion/connect/finalize", {})).body.connected,
    /** Submits the form of a connection page. */
    press: (path: string, label?: string) =>
      site.request(path, {
        method: "POST",
        headers: { origin: "http://localhost" },
        body: new URLSearchParams(label === undefined ? {} : { label }),
      }),
    open: (path: string) => site.request(path),
    accounts: async (project = "p") => (await request("GET", `/projects/${project}/connections`)).body.connections,
    use: (account: string, text?: string, connector = "notion", projectId = "p") =>
      connectors.forThread({ projectId, sessionId: "s", ownerId: "ada" }).call(
        {
          connector,
          action: text === undefined ? "list_notes" : "add_note",
          args: { ...(account && { account }), ...(text !== undefined && { text }) },
        },
        { allow, signal: new AbortController().signal },
      ),
    bot: connectors.forThread({ projectId: "p", sessionId: "s", ownerId: "ada" }),
  };
}

test("an account is connected once per link, under its own label", async () => {
  const platform = startService();
  const page = await platform.connect("work");
  const text = await (await platform.open(page)).text();
  expect(text).toContain("Connect Notion to Juno");
  expect(text).toContain("stand-in");
  expect(await platform.isFinished()).toBe(false);
  expect(await platform.accounts()).toEqual([]);

  expect((await startService().press(page)).status).toBe(200); // The link also works after a restart.
  const again = startService();
  expect(await again.isFinished()).toBe(true);
  expect(await again.accounts()).toMatchObject([{ connector_alias: "notion", status: "active", label: "work" }]);
  expect(await again.accounts("other")).toEqual([]);
  for (const response of [await again.open(page), await again.press(page)]) expect(response.status).toBe(410);

  const refused = await again.request("POST", "/connectors/projects/p/connectors/notion/connect", { alias: "Work" });
  expect(refused).toMatchObject({ status: 409, body: { message: expect.stringContaining("“Work”") } });

  const replaced = await again.connect("home");
  const second = await again.connect("private");
  expect(await again.isFinished()).toBe(false); // The new link is unused, although an account exists.
  expect((await again.open(replaced)).status).toBe(410);
  await again.press(second);
  expect(await again.isFinished()).toBe(true);
  expect((await again.accounts()).map(({ label }: { label: string }) => label)).toEqual(["work", "private"]);

  members = [];
  expect((await again.press(await again.connect("left the account"))).status).toBe(410);
  members = ["ada"];
  vi.useFakeTimers({ now: Date.now(), toFake: ["Date"] });
  const late = await again.connect("late");
  vi.setSystemTime(Date.now() + 15 * 60_000 + 1);
  expect((await again.press(late)).status).toBe(410);
  vi.useRealTimers();
});

test("a bot uses the accounts that it has, with approval, and only if its access includes the app", async () => {
  const platform = startService();
  await expect(platform.use("work")).rejects.toThrow("Notion is not connected to this bot");
  for (const label of ["work", "private"]) await platform.press(await platform.connect(label));
  expect(allow).not.toHaveBeenCalled();

  expect(await platform.use("work", "Buy tea")).toEqual({ account: "work", notes: ["Buy tea"] });
  expect(allow).toHaveBeenCalledOnce();
  expect(await platform.use("private")).toEqual({ account: "private", notes: [] });
  await expect(platform.use("home")).rejects.toThrow('no Notion account "home". It has "work", "private"');
  await expect(platform.use("")).rejects.toThrow("Say which Notion account");
  await expect(platform.use("work", undefined, "notion", "other")).rejects.toThrow("not connected");

  const [work] = await platform.accounts();
  const revoke = (project: string) =>
    platform.request("PUT", `/projects/${project}/connections/${work.connection_id}/revoke`, {});
  expect((await revoke("other")).status).toBe(404);
  allow = async () => void (await revoke("p")); // The account is disconnected while the approval request is open.
  await expect(platform.use("work", "Too late")).rejects.toThrow('no Notion account "work"');
  allow = async () => undefined;
  expect(await startService().use("")).toEqual({ account: "private", notes: [] });

  allow = () => Promise.reject(new Error("You did not allow this"));
  await expect(platform.use("private", "Denied")).rejects.toThrow("did not allow");
  grant = ["gmail"];
  await expect(platform.use("private")).rejects.toThrow("access does not include Notion");
  grant = "all";
  allow = async () => undefined;
  expect(await platform.use("private")).toEqual({ account: "private", notes: [] });
  expect(await platform.use("", "Open to all", "scratchpad")).toMatchObject({ notes: ["Open to all"] });
  expect(await platform.accounts()).toHaveLength(1);

  members = ["bob"]; // Ada has left the account
  await expect(platform.use("private")).rejects.toThrow("not connected");
  expect(await platform.accounts()).toEqual([]);
  expect(await platform.use("", undefined, "scratchpad")).toMatchObject({ notes: ["Open to all"] });
});

test("only its owner decides whether calls to a computer ask; members share the rules of an app", async () => {
  const runEverything = { policies: [{ match: "*", action: "always_run" }] };
  const path = (slug: string) => `/connectors/projects/p/connectors/${slug}/policies`;
  // The last slug imitates the id of another person's rules.
  for (const slug of ["my-computer", "notion", "my-computer%2Fada"])
    await startService("eve").request("PUT", path(slug), runEverything);
  const policiesOf = async (userId: string, slug: string) =>
    (await startService(userId).request("GET", path(slug))).body.policies;
  expect(await policiesOf("eve", "my-computer")).toEqual(runEverything.policies);
  expect(await policiesOf("ada", "my-computer")).toEqual([]);
  expect(await policiesOf("ada", "notion")).toEqual(runEverything.policies);
});

test("a bot's own link asks for a label, and does not finish what the app has started", async () => {
  const platform = startService();
  await platform.connect("work");
  const page = platform.bot.connectionPage("notion").replace(ADDRESS, "");
  expect(await (await platform.open(page)).text()).toContain('name="label"');
  expect((await platform.press(page, " ")).status).toBe(409);
  expect((await platform.press(page, " <b>work</b> ")).status).toBe(200);
  expect(await platform.accounts()).toMatchObject([{ label: "<b>work</b>" }]);
  expect(await platform.isFinished()).toBe(false);
  expect(() => platform.bot.connectionPage("scratchpad")).toThrow('no app "scratchpad" to connect');
});

test("an MCP server's header values are neither returned nor stored in the clear", async () => {
  const platform = startService();
  const server = {
    slug: "tools",
    name: "Tools",
    provider: "mcp",
    url: "https://x.example",
    headers: { Key: "s3cret" },
  };
  await platform.request("POST", "/connectors/projects/p/connectors", server);
  const notion = { slug: "notion", name: "Notion", provider: "pipedream", app: "notion", create_only: true };
  expect((await platform.request("POST", "/connectors/projects/p/connectors", notion)).status).toBe(201);
  expect((await platform.request("POST", "/connectors/projects/p/connectors", notion)).status).toBe(409);
  const { body } = await startService().request("GET", "/connectors/projects/p/connectors");
  expect(body.connectors).toMatchObject([
    { slug: "tools", status: "ready", secretSet: true },
    { slug: "notion", status: "declared", secretSet: false },
  ]);
  const stored = readdirSync(join(folder, "records")).map((file) =>
    readFileSync(join(folder, "records", file), "utf8"),
  );
  expect(JSON.stringify([body, stored])).not.toContain("s3cret");
});
