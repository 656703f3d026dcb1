import { afterEach, expect, test, vi } from "vitest";
import { subscribeToFrames } from "../events/page-events";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { setBots } from "../runtime/bots/registry";
import { startFakePlatform } from "../runtime/fake-platform";
import { refreshAutomations } from "../runtime/routines/automations";
import { registerMemberRoutes } from "./members";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token", currentIdentity: () => ({ userId: "me" }) }));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => {} }));

registerMemberRoutes();
vi.spyOn(console, "warn").mockReturnValue();
afterEach(() => vi.unstubAllGlobals());

test.each([
  { role: "member", request: "GET members", platform: { "GET /accounts/a/members": [] }, status: 200 },
  {
    role: "admin",
    request: "GET members",
    platform: { "GET /accounts/a/members": [], "GET /accounts/a/invites": 503 },
    status: 503,
  },
  { role: "member", request: "DELETE members/u", platform: { "DELETE /accounts/a/members/u": {} }, status: 403 },
  { role: "owner", request: "DELETE invites/i", platform: { "DELETE /accounts/a/invites/i": 404 }, status: 200 },
  { role: "owner", request: "DELETE invites/i", platform: { "DELETE /accounts/a/invites/i": 500 }, status: 400 },
])("$request as $role with $platform answers $status", async ({ role, request, platform, status }) => {
  startFakePlatform({ "GET /accounts/me": { accounts: [{ account_id: "a", name: "A", role }] }, ...platform });
  const [method = "", path] = request.split(" ");
  const response = await dispatchLocalRoute(new Request(`http://localhost/api/account/${path}`, { method }));
  expect(response?.status).toBe(status);
});

test.each([
  { removed: "ben", webhooks: 2 },
  { removed: "me", webhooks: 0 }, // renewing addresses would now change those of the user's own account
])("removing $removed offers to renew the addresses of $webhooks webhooks", async ({ removed, webhooks }) => {
  startFakePlatform({
    "GET /accounts/me": { accounts: [{ account_id: "a", name: "A", role: "admin" }] },
    [`DELETE /accounts/a/members/${removed}`]: { webhooks: 2 },
  });
  const request = new Request(`http://localhost/api/account/members/${removed}`, { method: "DELETE" });
  expect(await (await dispatchLocalRoute(request))?.json()).toEqual({ ok: true, webhooks });
});

test("an open list shows that removing a person has paused their routine", async () => {
  setBots([createBotRecord({ project_id: "ada", name: "Ada" })]);
  const routine = { slug: "tea", name: "Tea", type: "cron", prompt_template: "say: Tea", cron: "0 9 * * *" };
  let enabled = true;
  startFakePlatform({
    "GET /accounts/me": { accounts: [{ account_id: "a", name: "A", role: "admin" }] },
    "GET /projects/ada/triggers": () => [{ ...routine, enabled }],
    "DELETE /accounts/a/members/ben": () => {
      enabled = false;
      return {};
    },
  });
  await refreshAutomations();
  const shown = new Promise((resolve) => {
    subscribeToFrames(({ frame }) => frame.kind === "routine" && resolve(frame.routine));
  });
  await dispatchLocalRoute(new Request("http://localhost/api/account/members/ben", { method: "DELETE" }));
  expect(await shown).toMatchObject({ name: "Tea", enabled: false });
});
