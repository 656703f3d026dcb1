import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Hono } from "hono";
import { afterAll, expect, test } from "vitest";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import { openAuditTrail } from "../audit/audit-trail";
import { openInstallations } from "../channels/installations";
import { type OpenCollection, openCollection } from "../records/collection";
import { openImageService } from "./service";

const folder = mkdtempSync(join(tmpdir(), "image-service-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("a key works until it is revoked, and is neither returned again nor stored in the clear", async () => {
  const records: OpenCollection = (name, schema) => openCollection(join(folder, "records"), name, schema);
  const ada = { userId: "ada", email: "ada@orvane.local" } as User;
  const service = openImageService(
    { records, folder },
    openInstallations(records, openAuditTrail(records)),
    { byId: () => ada },
    async () => ada,
  );
  const site = new Hono<SignedIn>();
  site.use("/projects/:projectId/*", (context, next) => {
    context.set("project" as never, { projectId: context.req.param("projectId") } as never);
    return next();
  });
  if (service.api) site.route("/", service.api);
  if (service.pages) site.route("/", service.pages);
  const answers: string[] = [];
  const callChannel = async (path: string, apiKey?: string) => {
    const headers = { "content-type": "application/json" };
    const request = apiKey === undefined ? {} : { method: "POST", headers, body: JSON.stringify({ api_key: apiKey }) };
    const response = await site.request(`/projects/p/channels/quarnel/${path}`, request);
    answers.push(await response.clone().text());
    return { status: response.status, body: await response.json() };
  };
  const generateImage = async () => {
    const headers = { "content-type": "application/json" };
    const body = JSON.stringify({ description: "A sunlit desk" });
    const response = await site.request("/projects/p/channels/quarnel/images", { method: "POST", headers, body });
    return [response.status, response.headers.get("content-type")?.split(";")[0]];
  };
  const submitForm = async (form: Record<string, string> = {}) => {
    const headers = { origin: "http://localhost" };
    return site.request("/quarnel/integrations", { method: "POST", headers, body: new URLSearchParams(form) });
  };

  expect(await callChannel("installation")).toMatchObject({ status: 200, body: null });
  expect(await generateImage()).toEqual([409, "application/json"]);
  const [key = ""] = /qn_live_[\w-]+/.exec(await (await submitForm()).text()) ?? [];
  expect(await callChannel("connect", `${key}x`)).toMatchObject({
    status: 400,
    body: { message: expect.stringContaining("refused") },
  });
  const account = { email: ada.email, plan: "Studio", credits: 12_500 };
  expect(await callChannel("connect", key)).toMatchObject({ status: 200, body: { keyRejected: false, account } });
  expect((await callChannel("installation")).body).toMatchObject({ accountLabel: ada.email, account });
  expect(await generateImage()).toEqual([200, "image/png"]);

  const page = await (await site.request("/quarnel/integrations")).text();
  await submitForm({ revoke: /value="([^"]+)"/.exec(page)?.[1] ?? "" });
  expect((await callChannel("installation")).body).toEqual({ accountLabel: ada.email, keyRejected: true });
  expect((await generateImage())[0]).toBe(409);
  const stored = readdirSync(join(folder, "records")).map((file) =>
    readFileSync(join(folder, "records", file), "utf8"),
  );
  expect([page, ...answers, ...stored].join("\n")).not.toContain(key);
});
