import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { type RunningApp, startApp } from "./app";
import { setUpBot } from "./conversation";

let app: RunningApp;
let page: Page;
let session: string;
let apikey: string;
let own: Bot;
let other: Bot;

beforeAll(async () => {
  app = await startApp();
  const signedIn = app.context.waitForEvent("response", (response) => response.url().endsWith("/sign-in/verify"));
  const authorized = app.context.waitForEvent("request", (request) => request.url().endsWith("/v1/projects"));
  page = await app.signIn();
  session = (await authorized).headers().authorization?.replace("Bearer ", "") ?? "";
  apikey = (await signedIn).request().headers().apikey ?? "";
  own = await setUpBot(app, page, "Own");
  other = await setUpBot(app, page, "Other");
});
afterAll(() => app?.stop());

function request(bearer: string, route: string, body?: BodyInit, headers: object = {}): Promise<Response> {
  const [method = "", path = ""] = route.split(" ");
  const options = {
    method,
    body: body ?? null,
    duplex: "half", // Sends the body without a length.
    redirect: "manual",
    headers: { authorization: `Bearer ${bearer}`, apikey, "content-type": "application/json", ...headers },
  } as const;
  return fetch(app.platform + path, options);
}

async function createToken(limits: object): Promise<string> {
  const response = await request(session, "POST /v1/accounts/tokens", JSON.stringify({ name: "test", ...limits }));
  return (await response.json()).token;
}

async function computerOf({ id, threadId }: Bot): Promise<string> {
  const response = await request(session, `POST /v1/projects/${id}/sessions/${threadId}/start`, "{}");
  return `/v1/p/${(await response.json()).sandbox.external_id}`;
}

test("the outbox opens only at its secret address", async () => {
  for (const path of ["/outbox", `/outbox/${"0".repeat(32)}`])
    expect((await request("", `GET ${path}`)).status).toBe(404);
});

test("a limited token cannot reach beyond its limits", async () => {
  const token = await createToken({ project_id: own.id });
  const statusOf = async (route: string, body?: string, headers?: object) =>
    (await request(token, route, body, headers)).status;
  const [ownComputer, otherComputer] = [await computerOf(own), await computerOf(other)];
  expect(await statusOf(`GET /v1/projects/${own.id}`)).toBe(200);
  expect(await statusOf(`GET ${ownComputer}/8000/file`)).toBe(200);
  expect(await statusOf(`GET ${otherComputer}/8000/file`)).toBe(404);
  expect(await statusOf(`POST ${otherComputer}/8000/zendrel/pty`, "{}")).toBe(404);
  const cookie = (await request(token, "POST /v1/p/auth")).headers.get("set-cookie")?.split(";")[0];
  expect((await request("", `GET ${otherComputer}/3000/`, undefined, { cookie })).status).toBe(404);
  for (const path of [`projects/${other.id}/secrets`, `projects/${other.id}/commits`, "me/skill-library"])
    expect(await statusOf(`GET /v1/${path}`), path).toBe(403);
  expect(await statusOf(`POST /v1/projects/${own.id}/sessions/${other.threadId}/public-shares`, "{}")).toBe(404);

  const unlimited = '{"name":"unlimited"}';
  expect(await statusOf("POST /v1/accounts/tokens", unlimited)).toBe(403);
  expect(await statusOf("POST /v1/projects/provision", "{}")).toBe(403);
  expect(await statusOf("GET /settings/api-keys", undefined, { cookie: `orvane-web=${token}` })).toBe(302);
  const expiring = await createToken({ expires_at: new Date(Date.now() + 3_600_000).toISOString() });
  expect((await request(expiring, "POST /v1/accounts/tokens", unlimited)).status).toBe(403);
});

test("malformed requests are answered with 400", async () => {
  const runtime = `${await computerOf(own)}/8000`;
  const multipart = { "content-type": "multipart/form-data; boundary=x", origin: app.platform };
  const longPath = "a/".repeat(3000);
  const withoutLength = new Blob(["--x\r\n\r\n--x--\r\n"]).stream();
  const cases: [route: string, body?: BodyInit, headers?: object][] = [
    ["POST /v1/transcription", withoutLength, multipart],
    ["POST /sign-in/code", "{"],
    ["POST /sign-in/verify", "{"],
    ["POST /auth/sign-in", "broken", multipart],
    ["POST /auth/sign-up", "broken", multipart],
    [`GET ${runtime}/find?pattern=%00`],
    [`GET ${runtime}/find/file?query=%00`],
    [`POST ${runtime}/zendrel/pty`, JSON.stringify({ cwd: "\0" })],
    [`POST ${runtime}/file/mkdir`, JSON.stringify({ path: longPath })],
    [`GET ${runtime}/file/raw?path=${longPath}`],
    [`PUT /v1/projects/${own.id}/gateway/routing-policy`, `${'{"a":'.repeat(20_000)}1${"}".repeat(20_000)}`],
  ];
  for (const [route, body, headers] of cases) {
    expect.soft((await request(session, route, body, headers)).status, route.slice(0, 100)).toBe(400);
  }
});
