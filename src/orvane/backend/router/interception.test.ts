// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { installLocalBackendInterception } from "./interception";
import { jsonResponse } from "./responses";
import { registerGet, registerPost } from "./router";

const network = vi.fn(async (_target: RequestInfo | URL) => new Response("from the network"));
vi.stubGlobal("fetch", network);
vi.stubGlobal("EventSource", class {});
vi.spyOn(console, "info").mockReturnValue();
vi.spyOn(console, "warn").mockReturnValue();
installLocalBackendInterception();

registerGet("/api/here", () => jsonResponse("in the page"));

test("/api/ requests are handled in the page and all others go to the network", async () => {
  expect(await (await fetch("/api/here")).json()).toBe("in the page");
  expect((await fetch("/api/nowhere")).status).toBe(404);
  expect(network).not.toHaveBeenCalled();
  const others = ["/apix", "/assets/page.js", "https://platform.example/api/here"];
  for (const address of others) await fetch(address);
  expect(network.mock.calls.map(([address]) => address)).toEqual(others);
});

test("aborting rejects a slow request, and an already aborted request never runs its handler", async () => {
  const work = vi.fn(() => new Promise<Response>(() => {}));
  registerPost("/api/slow", work);
  await expect(fetch("/api/slow", { method: "POST", signal: AbortSignal.timeout(10) })).rejects.toThrow();
  await expect(fetch("/api/slow", { method: "POST", signal: AbortSignal.abort() })).rejects.toThrow();
  expect(work).toHaveBeenCalledOnce();
});

test("an event source receives a route's named events, and an error when the route refuses or its stream ends", async () => {
  const cancelled = vi.fn();
  const text = "event: frame\ndata: 1\n\n: a comment\n\nevent: frame\ndata: 2\n\ndata: unnamed\n\n";
  const respond = (body: ReadableStream) => new Response(body, { headers: { "content-type": "text/event-stream" } });
  registerGet("/api/ended", () => respond(new Blob([text]).stream()));
  registerGet("/api/open", () => respond(new ReadableStream({ cancel: cancelled })));
  registerGet("/api/refused", () => jsonResponse({ error: "Not here" }, 409));
  const readEvents = (path: string) =>
    new Promise<string[]>((resolve) => {
      const received: string[] = [];
      const source = new EventSource(path);
      for (const name of ["open", "frame", "message"])
        source.addEventListener(name, (event) => received.push(`${name} ${(event as MessageEvent).data}`));
      source.onerror = () => resolve([...received, `state ${source.readyState}`]);
    });
  expect(await readEvents("/api/ended")).toEqual([
    "open undefined",
    "frame 1",
    "frame 2",
    "message unnamed",
    "state 2",
  ]);
  expect(await readEvents("/api/refused")).toEqual(["state 2"]);

  const source = new EventSource("/api/open");
  await new Promise((opened) => source.addEventListener("open", opened));
  source.close();
  await vi.waitFor(() => expect(cancelled).toHaveBeenCalled());
});
