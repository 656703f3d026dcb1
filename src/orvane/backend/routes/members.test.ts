import { afterEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerMemberRoutes } from "./members";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token", currentIdentity: () => ({ userId: "me" }) }));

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
