import { expect, test, vi } from "vitest";
import { z } from "zod";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { HttpError, jsonResponse } from "./responses";
import { dispatchLocalRoute, preloadLaterRoutes, registerGet, registerPost, setLaterRoutes } from "./router";

const sendRequest = (path: string, options?: RequestInit) =>
  dispatchLocalRoute(new Request(`http://localhost${path}`, options));

registerGet("/api/bots/:id/tasks/:threadId", ({ params }) => jsonResponse(params));
registerGet("/api/bots/:id/:rest", () => jsonResponse("later"));
registerGet("/api/files/*", ({ params }) => jsonResponse(params));
registerPost("/api/echo", async ({ body }) => jsonResponse([await body(), await body()]));

test.each([
  { path: "/api/bots/b1/tasks/t9", answer: { id: "b1", threadId: "t9" } },
  { path: "/api/bots/b1/tasks/t9/?x=1", answer: { id: "b1", threadId: "t9" } },
  { path: "/api/bots/a%2Fb/tasks/%F0%9F%98%80", answer: { id: "a/b", threadId: "😀" } },
  { path: "/api/bots/b1/tasks", answer: "later" },
  { path: "/api/files/a/b.txt", answer: { rest: "a/b.txt" } },
  { path: "/api/files/", answer: { rest: "" } },
])("$path matches its route", async ({ path, answer }) => {
  expect(await (await sendRequest(path))?.json()).toEqual(answer);
});

test("another method or a longer path matches no route, and bad percent-encoding gives 400", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  expect(await sendRequest("/api/bots/b1/tasks/t9", { method: "DELETE" })).toBeUndefined();
  expect(await sendRequest("/api/bots/b1/tasks/t9/more")).toBeUndefined();
  expect((await sendRequest("/api/bots/%E0/tasks/t9"))?.status).toBe(400);
});

test("a request loads the remaining routes again if that failed in the background", async () => {
  const register = vi.fn(async () => registerGet("/api/later", () => jsonResponse("found")));
  register.mockRejectedValueOnce(new Error("offline"));
  setLaterRoutes(register);
  preloadLaterRoutes();
  await vi.waitFor(() => expect(register).toHaveBeenCalledOnce());
  for (let request = 0; request < 2; request++) {
    expect(await (await sendRequest("/api/later"))?.json()).toBe("found");
  }
  expect(register).toHaveBeenCalledTimes(2);
});

test.each([
  { sent: '{"a":1}', read: { a: 1 } },
  { sent: "[1]", read: [1] },
  { sent: "null", read: {} },
  { sent: "{broken", read: {} },
])("the body $sent is parsed as $read on every read", async ({ sent, read }) => {
  const response = await sendRequest("/api/echo", { method: "POST", body: sent });
  expect(await response?.json()).toEqual([read, read]);
});

test.each([
  { failure: new HttpError("Say something first", 422), status: 422 },
  { failure: Object.assign(new Error("slow down"), { status: 429 }), status: 429 },
  { failure: Object.assign(new Error("moved"), { status: 302 }), status: 500 },
  { failure: "plain text", status: 500 },
])("a throwing handler responds with $status and the error message", async ({ failure, status }) => {
  vi.spyOn(console, "warn").mockReturnValue();
  vi.spyOn(console, "error").mockReturnValue();
  const path = `/api/fails/${crypto.randomUUID()}`;
  registerGet(path, () => {
    throw failure;
  });
  const response = await sendRequest(path);
  expect(response?.status).toBe(status);
  expect(await response?.json()).toEqual({ error: failure instanceof Error ? failure.message : failure });
});

test("requests of one attempt are handled once, and a failed one goes on where it stopped", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const created: string[] = [];
  let isFull = true;
  const createTeam = async (name: string) => {
    await Promise.resolve();
    created.push(name);
  };
  registerPost("/api/teams/:name", async ({ params, attempt }) => {
    await attempt.once("team", () => createTeam(params.name));
    if (isFull) throw new HttpError("No room", 503);
    await createTeam(`bot of ${params.name}`);
    return jsonResponse({ id: created.length }, 201);
  });
  const postTeam = (name: string, attemptId: string) =>
    sendRequest(`/api/teams/${name}`, { method: "POST", headers: { [ATTEMPT_HEADER]: attemptId } });
  const responses = await Promise.all([postTeam("crew", "a"), postTeam("crew", "a")]);
  expect(responses.map((response) => response?.status)).toEqual([503, 503]);
  isFull = false;
  for (const _ of [1, 2]) expect(await (await postTeam("crew", "a"))?.json()).toEqual({ id: 2 });
  expect(created).toEqual(["crew", "bot of crew"]);
  expect(await (await postTeam("crew", "b"))?.json()).toEqual({ id: 4 });
});

test("an aborted request does not answer the one that the user has changed and sent again", async () => {
  const saved: unknown[] = [];
  let finishFirst = () => {};
  const first = new Promise<void>((resolve) => {
    finishFirst = resolve;
  });
  registerPost("/api/notes", async ({ body, attempt }) => {
    const note = await body();
    const createNote = async () => {
      if (saved.push(note) === 1) await first;
      return note;
    };
    return jsonResponse(await attempt.create("note", createNote, async () => undefined));
  });
  const postNote = (text: string) =>
    sendRequest("/api/notes", {
      method: "POST",
      body: JSON.stringify({ text }),
      headers: { [ATTEMPT_HEADER]: "note" },
    });
  const slow = postNote("old");
  await vi.waitFor(() => expect(saved).toHaveLength(1));
  expect(await (await postNote("new"))?.json()).toEqual({ text: "new" });
  finishFirst();
  await slow;
  for (const text of ["old", "new"]) expect(await (await postNote(text))?.json()).toEqual({ text });
  expect(saved).toEqual([{ text: "old" }, { text: "new" }]);
});

test("a response or request of an unexpected shape gives a readable error", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  registerGet("/api/misread", () => z.never().parse({}));
  expect(await (await sendRequest("/api/misread"))?.json()).toEqual({ error: "Orvane got data that it can't read" });
});
