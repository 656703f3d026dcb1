// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { ImportedAgent } from "./agent-archive";
import { type ApiRequest, appendImportedMemories } from "./run-agent-import";

beforeEach(() => localStorage.clear());

const agent = (fields: Partial<ImportedAgent>): ImportedAgent => ({
  ...{ key: "a", name: "Ada", title: "", instructions: "", avatarPath: undefined, filesPrefix: undefined },
  ...{ avatar: undefined, skillPaths: [], skills: [], routines: [], memories: [], files: [] },
  ...fields,
});

/**
 * Runs an import on a newly loaded page, against canned responses by "METHOD /path"; an error is thrown. Returns the
 * requests made as well.
 */
async function importAgents(agents: readonly ImportedAgent[], responses: Record<string, unknown> = {}) {
  vi.resetModules();
  const { runAgentImport } = await import("./run-agent-import");
  const { ApiError } = await import("@/lib/local-api/local-api");
  const requests: string[] = [];
  let now = 0;
  const request = async (path: string, { method = "GET" } = {}) => {
    const endpoint = `${method} ${path.replace(/\?.*/, "")}`;
    requests.push(endpoint);
    const response = responses[endpoint] ?? (endpoint === "POST /api/bots" ? { bot: { id: "b" } } : {});
    if (response === "gone") throw new ApiError("Gone", 404);
    if (response instanceof Error) throw response;
    return response;
  };
  const clock = {
    now: () => now,
    async sleep(ms: number) {
      now += ms;
    },
  };
  const archive = { source: "Grok Bot", agents, warnings: [] };
  return { results: await runAgentImport(archive, request as ApiRequest, undefined, clock), requests };
}

const RUNNING = { "GET /api/bots/b/workspace/status": { status: "running" } };

test("an agent with only a name takes one request, and one that cannot be created does not stop the next", async () => {
  const { results, requests } = await importAgents([agent({}), agent({ name: "Bo" })], {
    "POST /api/bots": new Error("Full"),
  });
  expect(requests).toEqual(["POST /api/bots", "POST /api/bots"]);
  expect(results).toEqual(
    ["Ada", "Bo"].map((name) => ({ name, done: [], problems: ["Could not create the bot: Full"] })),
  );
});

test("a computer that does not start in three minutes leaves out memories, skills and files", async () => {
  const { results, requests } = await importAgents([agent({ memories: ["Tea"], instructions: "Be kind" })], {
    "GET /api/bots/b/workspace/status": { status: "waking" },
  });
  expect(results[0]).toMatchObject({
    done: ["instructions"],
    problems: ["computer: it did not start in time; open the bot and import again"],
  });
  expect(requests.filter((request) => request.endsWith("/status"))).toHaveLength(61);
  expect(requests).not.toContain("PUT /api/bots/b/memory/file");
});

test("memories that cannot be read are not overwritten, and the other steps go on", async () => {
  const { results, requests } = await importAgents(
    [agent({ memories: ["Tea"], skills: [{ name: "tidy", body: "Tidy up" }] })],
    { ...RUNNING, "GET /api/bots/b/memory/file": new Error("Asleep") },
  );
  expect(results[0]).toMatchObject({ done: ["computer", "skill tidy"], problems: ["1 memory: Asleep"] });
  expect(requests).not.toContain("PUT /api/bots/b/memory/file");
});

test("memories that an earlier import has written are not added again", async () => {
  const text = appendImportedMemories(["Tea"], "Grok Bot", "");
  const responses = { ...RUNNING, "GET /api/bots/b/memory/file": { text: `${text}\nMore` } };
  const { results, requests } = await importAgents([agent({ memories: ["Tea"] })], responses);
  expect(results[0]).toMatchObject({ done: ["computer", "1 memory"], problems: [] });
  expect(requests).not.toContain("PUT /api/bots/b/memory/file");
});

test("memories are appended as single lines under their source", () => {
  const first = appendImportedMemories(["a", "b \n c"], "Grok Bot", "");
  expect(first).toBe("# Memory\n\n## Imported from Grok Bot\n\n- a\n- b c\n");
  expect(appendImportedMemories(["d"], "X", `${first}\n\n`)).toBe(`${first}\n## Imported from X\n\n- d\n`);
});

test("importing an archive again adds only what was missing, and a deleted bot starts anew", async () => {
  const routines = ["Sums", "Sums"].map((name) => ({ name, instruction: "Add", schedule: "", active: true }));
  const agents = [agent({ name: "Cy", memories: ["Tea"], routines: routines as never }), agent({ name: "Complete" })];
  await importAgents(agents, { "GET /api/bots/b/workspace/status": { status: "waking" } });
  const second = await importAgents(agents, { ...RUNNING, "PUT /api/bots/b/memory/file": new Error("Full") });
  expect(second.requests.filter((request) => request.startsWith("POST"))).toEqual(["POST /api/bots/b/tasks"]);
  expect(second.results[0]?.done).toEqual(['routine "Sums"', 'routine "Sums"', "computer"]);
  const third = await importAgents(agents, { ...RUNNING, "GET /api/bots/b": "gone" });
  expect(third.requests.filter((request) => request === "POST /api/routines")).toHaveLength(2);
  expect(third.results[0]?.problems).toEqual([]);
});
