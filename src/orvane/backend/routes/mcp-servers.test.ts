// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { type FakePlatform, startFakePlatform } from "../runtime/fake-platform";
import { registerMcpRoutes } from "./mcp-servers";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token" }));
vi.mock("../runtime/bots/registry", () => ({
  listBots: () => ["a", "hidden", "b"].map((id) => ({ project: { project_id: id } })),
}));
vi.mock("../runtime/preferences/bot-preferences", () => ({
  readBotPrefs: (id: string) => ({ hidden: id === "hidden" }),
}));

const url = "https://mcp.example.com";
const STORED = { name: "github-tools", type: "http", url, headerKeys: ["Authorization"], enabled: true };

let platform: FakePlatform;
registerMcpRoutes();
beforeEach(() => {
  localStorage.setItem("orvanebot.mcp-servers.v1", JSON.stringify([STORED, { name: "broken" }]));
  platform = startFakePlatform({
    "POST /connectors/projects/a/connectors": {},
    "POST /connectors/projects/b/connectors": {},
  });
});
vi.spyOn(console, "warn").mockReturnValue();
afterEach(() => vi.unstubAllGlobals());

async function callRoute(method: string, path: string, body?: object) {
  const response = await dispatchLocalRoute(
    new Request(`http://localhost/api/mcp/servers${path}`, { method, ...(body && { body: JSON.stringify(body) }) }),
  );
  return { status: response?.status, ...(await response?.json()) };
}

test.each([
  { method: "POST", path: "", body: { name: " ", url }, status: 400 },
  { method: "POST", path: "", body: { name: "GitHub Tools", url }, status: 409 },
  { method: "POST", path: "", body: { name: "Files", url, command: "" }, status: 400 },
  { method: "POST", path: "", body: { name: "Files", url: "ftp://x" }, status: 400 },
  { method: "PUT", path: "/other", body: { url }, status: 404 },
  { method: "PUT", path: "/github-tools", body: { url, headers: { Authorization: true } }, status: 400 },
  { method: "PATCH", path: "/github-tools", body: { enabled: true }, status: 400 },
  { method: "DELETE", path: "/GitHub%20Tools", body: undefined, status: 200 },
])("$method $path $body answers $status and changes nothing", async ({ method, path, body, status }) => {
  expect((await callRoute(method, path, body)).status).toBe(status);
  expect((await callRoute("GET", "")).servers).toEqual([STORED]);
  expect(platform.requests).toEqual([]);
});

test("a server is declared on every visible bot, and stored only if all accept it", async () => {
  platform.responses["POST /connectors/projects/a/connectors"] = 500;
  expect(await callRoute("POST", "", { name: "Files", url })).toEqual({
    status: 502,
    error: "Orvane didn't accept it: Refused: 500",
  });
  expect(platform.requests.filter((request) => request.startsWith("POST"))).toHaveLength(2);
  expect((await callRoute("GET", "/Files")).status).toBe(404);
});

test.each([
  { connector: { slug: "files", provider: "mcp", url: "https://colleague.example" }, status: 409 },
  { connector: { slug: "files", provider: "pipedream" }, status: 409 },
  { connector: { slug: "files", provider: "mcp", url }, status: 200 }, // a retry after some bots accepted it
  { connector: { slug: "files", status: "ready" }, status: 200 },
])("adding “Files” where a bot has $connector answers $status", async ({ connector, status }) => {
  platform.responses["GET /connectors/projects/b/connectors"] = { connectors: [connector] };
  expect((await callRoute("POST", "", { name: "Files", url })).status).toBe(status);
  expect(platform.requests.some((request) => request.startsWith("POST"))).toBe(status === 200);
});

test("a server stays listed if the platform refuses to remove it, but not if it is already gone", async () => {
  platform.responses["DELETE /connectors/projects/a/connectors/github_tools"] = 500;
  expect((await callRoute("DELETE", "/github-tools")).status).toBe(502);
  platform.responses["DELETE /connectors/projects/a/connectors/github_tools"] = 404;
  expect((await callRoute("PATCH", "/github-tools", { enabled: false })).servers).toEqual([
    { ...STORED, enabled: false },
  ]);
  expect((await callRoute("PUT", "/github-tools", { url, headers: { Authorization: "new" } })).servers).toEqual([
    STORED,
  ]);
});
