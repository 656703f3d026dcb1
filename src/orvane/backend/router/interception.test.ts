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
