import { expect, test } from "vitest";
import { fakePlatform, json } from "../fake-platform";
import { connectorTools, connectStatus } from "./connectors";
import { projectFacade } from "./project";

const { connectors, policies, secrets, channels } = projectFacade("a/b");
const { slack, email, voice } = channels;
const { connections, discover, pipedream } = connectors;
const anyone = connectorTools();
const BASE = "/connectors/projects/a%2Fb";
const CONNECTORS = `${BASE}/connectors`;
const PROJECT = "/projects/a/b";
const CHANNELS = "/projects/a%2Fb/channels";

/** Each operation with the request that it sends. */
const REQUESTS: readonly [request: string, body: unknown, call: () => Promise<unknown>][] = [
  ["GET /connectors/connect-status", undefined, () => connectStatus()],
  ["GET /connectors/catalog", undefined, () => anyone.catalog()],
  [
    "POST /connectors/call",
    { connector: "crm", action: "deals.list", args: {} },
    () => anyone.call(" crm . deals.list"),
  ],
  [
    `POST ${BASE}/call`,
    { connector: "crm", action: "find", args: { a: 1 } },
    () => connectors.call("crm.find", { a: 1 }),
  ],
  [`GET ${CONNECTORS}`, undefined, () => connectors.list()],
  [`POST ${CONNECTORS}`, { slug: "x" }, () => connectors.create({ slug: "x" })],
  [`DELETE ${CONNECTORS}/x%20y`, undefined, () => connectors.remove("x y")],
  [`POST ${CONNECTORS}/sync`, {}, () => connectors.sync()],
  [`GET ${CONNECTORS}/x/config`, undefined, () => connectors.config("x")],
  [`PUT ${CONNECTORS}/x/name`, { name: "X" }, () => connectors.setName("x", "X")],
  [`PUT ${CONNECTORS}/x/credential-mode`, { mode: "shared" }, () => connectors.setCredentialMode("x", "shared")],
  [
    `PUT ${CONNECTORS}/x/authorization-strategy`,
    { authorization_strategy: "project" },
    () => connectors.setAuthorizationStrategy("x", "project"),
  ],
  [`PUT ${CONNECTORS}/x/credential`, { value: "v" }, () => connectors.setCredential("x", "v")],
  [`PUT ${CONNECTORS}/x/credential`, { token: "t" }, () => connectors.setCredential("x", { token: "t" })],
  [`PUT ${CONNECTORS}/x/sensitive`, { sensitive: true }, () => connectors.setSensitive("x", true)],
  [`POST ${CONNECTORS}/auth-discovery`, { url: "u" }, () => connectors.auth.discover({ url: "u" })],
  [`GET ${CONNECTORS}/x/policies`, undefined, () => connectors.policies.get("x")],
  [`PUT ${CONNECTORS}/x/policies`, { policies: [] }, () => connectors.policies.set("x", [])],
  [`GET ${BASE}/pipedream/apps?q=tea&cursor=2`, undefined, () => pipedream.listApps("tea", "2")],
  [`GET ${BASE}/pipedream/apps?category=c&limit=5`, undefined, () => pipedream.listApps({ category: "c", limit: 5 })],
  [`GET ${BASE}/pipedream/sections?perCategory=3`, undefined, () => pipedream.listSections({ perCategory: 3 })],
  [`POST ${CONNECTORS}/x/connect`, {}, () => pipedream.connect("x")],
  [`POST ${CONNECTORS}/x/connect/finalize`, {}, () => pipedream.finalize("x")],
  [`GET ${BASE}/discover/connectors?q=tea`, undefined, () => discover.list("tea")],
  [`GET ${BASE}/discover/connectors/detail?id=1`, undefined, () => discover.detail("1")],
  [`GET ${BASE}/policies`, undefined, () => policies.list()],
  [`PUT ${BASE}/policies`, { policies: [], defaultMode: "ask" }, () => policies.set([], "ask")],

  [`GET ${PROJECT}/connections`, undefined, () => connections.list()],
  [`GET ${PROJECT}/connections/all`, undefined, () => connections.listAll()],
  [`POST ${PROJECT}/connections`, { a: 1 }, () => connections.reconcile({ a: 1 })],
  [`POST ${PROJECT}/connections/me`, { a: 1 }, () => connections.reconcileMember({ a: 1 })],
  [`PUT ${PROJECT}/connections/c/credential`, { a: 1 }, () => connections.updateCredential("c", { a: 1 })],
  [`PUT ${PROJECT}/connections/c/revoke`, {}, () => connections.revoke("c")],
  [`PUT ${PROJECT}/connections/c/activate`, {}, () => connections.activate("c")],
  [`PUT ${PROJECT}/connections/c/default`, {}, () => connections.setDefault("c")],
  [`POST ${PROJECT}/connections/c/connect`, {}, () => connections.pipedreamConnect("c")],
  [`POST ${PROJECT}/connections/c/connect/finalize`, {}, () => connections.pipedreamFinalize("c")],

  [`GET ${PROJECT}/secrets`, undefined, () => secrets.list()],
  [`POST ${PROJECT}/secrets`, { name: "A" }, () => secrets.upsert({ name: "A" })],
  [`PUT ${PROJECT}/secrets/A%2FB/strategy`, { strategy: "s", a: 1 }, () => secrets.setStrategy("A/B", "s", { a: 1 })],
  [`POST ${PROJECT}/secrets/A/broker`, { a: 1 }, () => secrets.broker("A", { a: 1 })],
  [`DELETE ${PROJECT}/secrets/A`, undefined, () => secrets.remove("A")],
  [`PUT ${PROJECT}/secrets/A/personal`, { value: "v" }, () => secrets.setPersonal("A", { value: "v" })],
  [`DELETE ${PROJECT}/secrets/A/personal`, undefined, () => secrets.removePersonal("A")],
  [`PUT ${PROJECT}/git-credential`, { a: 1 }, () => secrets.setGitCredential({ a: 1 })],
  [`POST ${PROJECT}/oauth/o/start`, { sharing: "all" }, () => secrets.startProviderOAuth("o", { sharing: "all" })],
  [`POST ${PROJECT}/oauth/o/poll`, { flow_id: "f" }, () => secrets.pollProviderOAuth("o", "f")],
  [`DELETE ${PROJECT}/oauth/o%2Fp`, undefined, () => secrets.removeProviderOAuth("o/p")],

  [`GET ${CHANNELS}/slack/installation`, undefined, () => slack.installation()],
  [`POST ${CHANNELS}/slack/connect`, { a: 1 }, () => slack.connect({ a: 1 })],
  [`GET ${CHANNELS}/slack/mode`, undefined, () => slack.mode()],
  ["GET /webhooks/slack/a%2Fb/manifest", undefined, () => slack.manifest()],
  [`DELETE ${CHANNELS}/slack/installation`, undefined, () => slack.disconnect()],
  [`GET ${CHANNELS}/slack/file?url=u`, undefined, () => slack.getFile("u")],
  [
    `POST ${CHANNELS}/slack/file/upload`,
    { channel: "c", filename: "f", content_base64: "b", thread_ts: "t" },
    () => slack.uploadFile({ channel: "c", filename: "f", contentBase64: "b", threadTs: "t" }),
  ],
  [`GET ${CHANNELS}/email/installation?connector_slug=x`, undefined, () => email.installation("x")],
  [`GET ${CHANNELS}/email/mode`, undefined, () => email.mode()],
  [`POST ${CHANNELS}/email/connect`, { a: 1 }, () => email.connect({ a: 1 })],
  [`POST ${CHANNELS}/email/agentmail-options`, { a: 1 }, () => email.agentmailOptions({ a: 1 })],
  [`DELETE ${CHANNELS}/email/installation`, undefined, () => email.disconnect()],
  [
    `PATCH ${CHANNELS}/email/installation`,
    { connector_slug: "zendrel_email", sender_policy: { a: 1 } },
    () => email.updatePolicy(undefined, { a: 1 }),
  ],
  [`PUT ${CHANNELS}/meet/name`, { name: "Juno" }, () => voice.setBotName("Juno")],
];

test.each(REQUESTS)("%s with %j", async (request, body, call) => {
  const platform = fakePlatform();
  await call();
  expect(platform.routes()).toEqual([request]);
  expect(platform.requests[0]?.body).toEqual(body);
});

test("tools are found by the whole query first, then by its words", async () => {
  const actions = [
    { path: "a", description: "Sends one email", inputSchema: {} },
    { path: "b", name: "Send email" },
    { path: "c", name: "Other" },
  ];
  fakePlatform(() => json({ connectors: [{ slug: "mail", actions }] }));
  const searchTools = async (query?: string, limit?: number) =>
    (await connectors.search(query, limit ? { limit } : {})).map(({ tool }) => tool);
  expect(await searchTools(" SEND email ")).toEqual(["mail.b", "mail.a"]);
  expect(await searchTools()).toEqual(["mail.a", "mail.b", "mail.c"]);
  expect(await searchTools("mail", 1)).toEqual(["mail.a"]);
  expect(await connectors.describe("mail.b")).toMatchObject({
    connector: "mail",
    action: "b",
    description: "Send email",
  });
  expect(await connectors.describe("mail")).toBeNull();
  await expect(connectors.call("mail")).rejects.toThrow("tool must use the connector.action format");
});

test("an attachment is sent as raw bytes, and a rejection carries the platform's reason", async () => {
  const { requests } = fakePlatform(
    () => json({ id: 1 }),
    () => json({ reason: "", error: "Too large" }, 413),
  );
  const bytes = new Uint8Array([1, 2]);
  const info = { filename: " tea é.txt ", contentType: "text/plain", contentId: " " };
  expect(await connectors.uploadAttachment(bytes, info)).toEqual({ id: 1 });
  expect(requests[0]).toMatchObject({ method: "POST", path: `${BASE}/attachments`, body: bytes });
  const headers = Object.fromEntries(requests[0]?.headers ?? []);
  expect(headers).toMatchObject({
    authorization: "Bearer secret",
    "content-type": "text/plain",
    "x-zendrel-attachment-filename": "tea%20%C3%A9.txt",
    "x-zendrel-attachment-disposition": "attachment",
  });
  expect(headers).not.toHaveProperty("x-zendrel-attachment-content-id");
  const rejected = { message: "Too large", status: 413, code: "413", endpoint: `${BASE}/attachments` };
  await expect(anyone.uploadAttachment(bytes, info)).rejects.toMatchObject({
    ...rejected,
    endpoint: "/connectors/attachments",
  });
  await expect(connectors.uploadAttachment(bytes, { ...info, filename: " " })).rejects.toThrow("filename is required");
  expect(requests).toHaveLength(2);
});

test("reading a channel never fails, and changing one fails with a reason", async () => {
  const { errors } = fakePlatform(() => json({ message: "Not now" }, 400));
  expect(await slack.installation()).toBeNull();
  expect(await slack.mode()).toEqual({ oauth_available: false, install_url: null });
  expect(await email.mode()).toEqual({ provider: "agentmail", managed_available: false });
  await expect(slack.disconnect()).rejects.toThrow("Not now");
  expect(errors).toEqual([]);
  fakePlatform(() => json({ connection_id: "c", address: "a@b.c", sender_policy: { sendMode: "draft", allow: [] } }));
  expect(await email.installation()).toEqual({
    connection_id: "c",
    sender_policy: { sendMode: "draft", allow: [] },
    address: "a@b.c",
    connectionId: "c",
    connectorSlug: "zendrel_email",
    senderPolicy: { sendMode: "draft", allow: [] },
  });
});
