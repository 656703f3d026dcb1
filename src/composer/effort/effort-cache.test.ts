import { afterEach, expect, test, vi } from "vitest";
import { loadEfforts, readEfforts, saveReasoningEffort } from "./effort-cache";

afterEach(() => vi.unstubAllGlobals());

/** Stubs fetch. Each request stays pending until the test resolves it with the returned function. */
function startBackend() {
  const waiting: { readonly request: string; readonly respond: (body: object, status?: number) => void }[] = [];
  vi.stubGlobal("fetch", (_: string, { method = "GET", body = "" }: RequestInit = {}) => {
    return new Promise((resolve) => {
      const respond = (json: object, status = 200) => resolve(Response.json(json, { status }));
      waiting.push({ request: `${method} ${body}`.trim(), respond });
    });
  });
  return async (request: string, body: object, status?: number) => {
    await vi.waitFor(() => expect(waiting.map((other) => other.request)).toContain(request));
    waiting
      .splice(
        waiting.findIndex((other) => other.request === request),
        1,
      )[0]
      ?.respond(body, status);
  };
}

const putRequest = (effort: string) => `PUT {"model":"m","effort":"${effort}"}`;

test("only the latest of several quick changes is saved, and a stale response does not overwrite it", async () => {
  const respond = startBackend();
  const load = loadEfforts("b1");
  const saves = [saveReasoningEffort("b1", "m", "high"), saveReasoningEffort("b1", "m", "low")];
  expect(readEfforts("b1")?.efforts).toEqual({ m: "low" });
  await respond("GET", { efforts: {}, canWrite: true });
  await load;
  await respond(putRequest("low"), { efforts: { m: "low", n: "high" } });
  await Promise.all(saves);
  expect(readEfforts("b1")).toEqual({ efforts: { m: "low", n: "high" }, canWrite: true });
});

test("a quick change to another model drops neither the last change to this one nor its error", async () => {
  const respond = startBackend();
  const saves = [
    saveReasoningEffort("b3", "m", "high"),
    saveReasoningEffort("b3", "m", "low"),
    saveReasoningEffort("b3", "n", "high"),
  ];
  const results = Promise.allSettled(saves);
  await respond(putRequest("low"), { error: "No" }, 409);
  await respond("GET", { efforts: {}, canWrite: true });
  await respond('PUT {"model":"n","effort":"high"}', { efforts: { n: "high" } });
  expect((await results).map(({ status }) => status)).toEqual(["fulfilled", "rejected", "fulfilled"]);
  expect(readEfforts("b3")?.efforts).toEqual({ n: "high" });
});

test("a rejected change rolls back to the backend's current or last known value", async () => {
  const respond = startBackend();
  const load = loadEfforts("b2");
  await respond("GET", { efforts: { m: "low" }, canWrite: true });
  await load;
  for (const again of [
    { body: { efforts: { m: "medium" }, canWrite: true }, status: 200 },
    { body: {}, status: 500 },
  ]) {
    const rejected = expect(saveReasoningEffort("b2", "m", "high")).rejects.toThrow("No");
    await respond(putRequest("high"), { error: "No" }, 409);
    await respond("GET", again.body, again.status);
    await rejected;
    expect(readEfforts("b2")).toEqual({ efforts: { m: "medium" }, canWrite: true });
  }
});
