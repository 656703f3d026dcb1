import { afterEach, expect, test, vi } from "vitest";
import { cloudApi } from "./cloud-api";

const session = vi.hoisted(() => ({ isRenewed: false, isSignedIn: false }));
vi.mock("@/lib/session/identity", () => ({
  getToken: async () => "a token",
  recoverAuth: async () => session.isRenewed,
  currentIdentity: () => (session.isSignedIn ? {} : undefined),
}));

afterEach(() => vi.unstubAllGlobals());

const unauthorizedResponse = () => new Response("<html>", { status: 401 });

test.each<{ name: string; responses: Response[]; session?: Partial<typeof session>; result: unknown }>([
  {
    name: "a renewed session",
    responses: [unauthorizedResponse(), Response.json([1])],
    session: { isRenewed: true },
    result: [1],
  },
  {
    name: "an ended session",
    responses: [unauthorizedResponse()],
    result: { status: 401, message: "Your Orvane session ended — sign in again" },
  },
  {
    name: "a session that cannot be renewed just now",
    responses: [unauthorizedResponse()],
    session: { isSignedIn: true },
    result: { status: 502, message: "Orvane is unreachable right now. Check your connection and try again." },
  },
  { name: "an empty response", responses: [new Response(null, { status: 204 })], result: undefined },
  {
    name: "an error with a message",
    responses: [Response.json({ error: "Too many" }, { status: 429 })],
    result: { status: 429, message: "Too many" },
  },
  {
    name: "an HTML error page",
    responses: [new Response("<html>", { status: 500, statusText: "Broken" })],
    result: { status: 500, message: "500 Broken" },
  },
])("$name", async ({ responses, session: state, result }) => {
  Object.assign(session, { isRenewed: false, isSignedIn: false, ...state });
  vi.stubGlobal("fetch", async () => responses.shift());
  const outcome = await cloudApi.get("/things").catch(({ status, message }) => ({ status, message }));
  expect(outcome).toEqual(result);
});

test("a deletion whose response was lost is repeated", async () => {
  const send = vi.fn().mockRejectedValueOnce(new TypeError("Failed to fetch"));
  send.mockResolvedValueOnce(Response.json({ error: "Not found" }, { status: 404 }));
  vi.stubGlobal("fetch", send);
  await expect(cloudApi.delete("/things/1")).rejects.toMatchObject({ status: 404 });
});
