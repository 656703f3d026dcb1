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

test.each<{ name: string; answers: Response[]; session?: Partial<typeof session>; result: unknown }>([
  {
    name: "a renewed session",
    answers: [unauthorizedResponse(), Response.json([1])],
    session: { isRenewed: true },
    result: [1],
  },
  {
    name: "an ended session",
    answers: [unauthorizedResponse()],
    result: { status: 401, message: "Your Orvane session ended — sign in again" },
  },
  {
    name: "a session that cannot be renewed just now",
    answers: [unauthorizedResponse()],
    session: { isSignedIn: true },
    result: { status: 502, message: "Orvane is unreachable right now. Check your connection and try again." },
  },
  { name: "an empty response", answers: [new Response(null, { status: 204 })], result: undefined },
  {
    name: "an error with a message",
    answers: [Response.json({ error: "Too many" }, { status: 429 })],
    result: { status: 429, message: "Too many" },
  },
  {
    name: "an HTML error page",
    answers: [new Response("<html>", { status: 500, statusText: "Broken" })],
    result: { status: 500, message: "500 Broken" },
  },
])("$name", async ({ answers, session: state, result }) => {
  Object.assign(session, { isRenewed: false, isSignedIn: false, ...state });
  vi.stubGlobal("fetch", async () => answers.shift());
  const answer = await cloudApi.get("/things").catch(({ status, message }) => ({ status, message }));
  expect(answer).toEqual(result);
});

test("a deletion whose response was lost is repeated", async () => {
  const send = vi.fn().mockRejectedValueOnce(new TypeError("Failed to fetch"));
  send.mockResolvedValueOnce(Response.json({ error: "Not found" }, { status: 404 }));
  vi.stubGlobal("fetch", send);
  await expect(cloudApi.delete("/things/1")).rejects.toMatchObject({ status: 404 });
});
