import { afterEach, expect, test, vi } from "vitest";
import { loadEfforts, readEfforts, saveReasoningEffort } from "./effort-cache";

afterEach(() => vi.unstubAllGlobals());

/** A backend that answers when told to. */
function startBackend() {
  const waiting: { readonly request: string; readonly answer: (body: object, status?: number) => void }[] = [];
  vi.stubGlobal("fetch", (_: string, { method = "GET", body = "" }: RequestInit = {}) => {
    return new Promise((resolve) => {
      const answer = (json: object, status = 200) => resolve(Response.json(json, { status }));
      waiting.push({ request: `${method} ${body}`.trim(), answer });
    });
  });
  return async (request: string, body: object, status?: number) => {
    await vi.waitFor(() => expect(waiting.map((other) => other.request)).toContain(request));
    waiting
      .splice(
        waiting.findIndex((other) => other.request === request),
        1,
      )[0]
      ?.answer(body, status);
  };
}

const put = (effort: string) => `PUT {"model":"m","effort":"${effort}"}`;

test("of quick choices only the newest counts, whatever answers late", async () => {
  const answer = startBackend();
  const load = loadEfforts("b1");
  const saves = [saveReasoningEffort("b1", "m", "high"), saveReasoningEffort("b1", "m", "low")];
  expect(readEfforts("b1")?.efforts).toEqual({ m: "low" });
  await answer("GET", { efforts: {}, canWrite: true });
  await load;
  await answer(put("low"), { efforts: { m: "low", n: "high" } });
  await Promise.all(saves);
  expect(readEfforts("b1")).toEqual({ efforts: { m: "low", n: "high" }, canWrite: true });
});

test("a refused choice goes back to what the backend has, or last had", async () => {
  const answer = startBackend();
  const load = loadEfforts("b2");
  await answer("GET", { efforts: { m: "low" }, canWrite: true });
  await load;
  for (const again of [
    { body: { efforts: { m: "medium" }, canWrite: true }, status: 200 },
    { body: {}, status: 500 },
  ]) {
    const refused = expect(saveReasoningEffort("b2", "m", "high")).rejects.toThrow("No");
    await answer(put("high"), { error: "No" }, 409);
    await answer("GET", again.body, again.status);
    await refused;
    expect(readEfforts("b2")).toEqual({ efforts: { m: "medium" }, canWrite: true });
  }
});
