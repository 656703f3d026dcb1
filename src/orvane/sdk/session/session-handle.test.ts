import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fakePlatform, json, type SentRequest } from "../fake-platform";
import { projectFacade } from "../platform/project";
import { currentRuntimeUrl } from "../runtime/session-runtimes";
import { sessionFacade } from "./session-handle";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

let sessions = 0;
const newId = () => `s${++sessions}`;

const ready = { stage: "ready", retriable: true, sandbox: { external_id: "box" }, opencode_session_id: "ses_1" };
const starting = { stage: "provisioning", retriable: true };

/** A fake platform that responds to start requests with `starts` in order, and to all others with a session record. */
function platformWithStarts(...starts: readonly object[]) {
  let started = 0;
  const record = { agent_name: "general", metadata: { opencode_model: "zendrel/harbor/2" } };
  return fakePlatform(({ path }: SentRequest) => {
    if (path.includes("/start")) return json(starts[Math.min(started++, starts.length - 1)]);
    return json(record);
  });
}

test("concurrent callers share one start, which polls until the session is ready", async () => {
  const { routes } = platformWithStarts(starting, starting, ready);
  const id = newId();
  const runtimes = Promise.all([1, 2].map(() => sessionFacade("p", id).ensureReady()));
  await vi.advanceTimersByTimeAsync(2000);
  const runtime = { opencodeSessionId: "ses_1", sandboxId: "box", runtimeUrl: "https://platform.test/v1/p/box/8000" };
  expect(await runtimes).toEqual([runtime, runtime]);
  const start = `POST /projects/p/sessions/${id}/start?wait_ms=30000`;
  expect(routes()).toEqual([start, start, start]);
  expect(currentRuntimeUrl()).toBe(runtime.runtimeUrl);
  expect(sessionFacade("p", id).previewUrl(3000)).toBe("https://platform.test/v1/p/box/3000/");
});

test.each([
  { start: { stage: "failed", retriable: true }, message: "Session runtime not ready (stage: failed)" },
  { start: { ...ready, opencode_session_id: null }, message: "Session runtime not ready (stage: ready)" },
  { start: { ...ready, sandbox: {} }, message: "Session sandbox has no external_id — cannot resolve its runtime URL" },
])("a start that does not become ready rejects: $message", async ({ start, message }) => {
  platformWithStarts(start);
  const session = sessionFacade("p", newId());
  await expect(session.ensureReady()).rejects.toMatchObject({ message, code: "RUNTIME_UNAVAILABLE" });
  expect(() => session.runtime).toThrow("before calling `runtime`");
});

test("a 404 from start is final, except for a newly created session", async () => {
  const id = newId();
  fakePlatform(({ path }) => (path.includes("/start") ? json({ message: "Gone" }, 404) : json({ session_id: id })));
  await expect(sessionFacade("p", "old").start()).rejects.toMatchObject({ name: "SessionStartError", status: 404 });
  await projectFacade("p").sessions.create();
  expect(await sessionFacade("p", id).start()).toBeNull();
});

test("a message is sent with the session's default model and agent, which are fetched once", async () => {
  const { requests, routes } = platformWithStarts(ready);
  const id = newId();
  const session = sessionFacade("p", id);
  await session.send("Hello", { model: { providerID: "a", modelID: "b" }, agent: "c" });
  await session.send("Hello");
  await session.send("Again");
  const prompt = "POST /p/box/8000/session/ses_1/prompt";
  expect(routes().slice(1)).toEqual([prompt, `GET /projects/p/sessions/${id}`, prompt, prompt]);
  expect(requests.at(-1)?.body).toEqual({
    parts: [{ type: "text", text: "Again" }],
    model: { providerID: "zendrel", modelID: "harbor/2" },
    agent: "general",
  });
});

test("after a restart the session is started again before it is used", async () => {
  const { routes } = platformWithStarts(ready);
  const id = newId();
  const session = sessionFacade("p", id);
  await session.abort();
  await session.restart();
  await session.abort();
  const start = `POST /projects/p/sessions/${id}/start?wait_ms=30000`;
  const abort = "POST /p/box/8000/session/ses_1/abort";
  expect(routes()).toEqual([start, abort, `POST /projects/p/sessions/${id}/restart`, start, abort]);
});

test("a runtime error is returned, not thrown", async () => {
  fakePlatform(({ path }) => (path.includes("/start") ? json(ready) : json({ message: "Context is full" }, 413)));
  const result = await sessionFacade("p", newId()).abort();
  expect(result).toMatchObject({ error: { message: "Context is full" }, response: { status: 413 } });
});
