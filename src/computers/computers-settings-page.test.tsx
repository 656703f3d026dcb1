// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { button, click, renderPage } from "@/ui/test-page";
import { ComputersSettingsPage } from "./computers-settings-page";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("the status is polled while the page shows, and a refused change stays readable", async () => {
  vi.useFakeTimers();
  const requests: string[] = [];
  vi.stubGlobal("fetch", async (path: string, { method = "GET" }: RequestInit) => {
    requests.push(`${method} ${path}`);
    if (method === "POST") return Response.json({}, { status: 409 });
    return Response.json({ daemonUp: true, runtime: "podman", container: "missing" });
  });
  const countRequests = (line: string) => requests.filter((request) => request === line).length;
  const page = await renderPage(<ComputersSettingsPage />);
  await click(button("Prepare Cua desktop"));
  expect(countRequests("POST /api/local-computer/pull")).toBe(1);
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(countRequests("GET /api/local-computer")).toBe(3);
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Could not prepare the Cua desktop");

  await page.unmount();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(countRequests("GET /api/local-computer")).toBe(3);
});

test("an isolation that is chosen while an earlier choice is being saved is saved next, even after the page was left", async () => {
  const saved: string[] = [];
  let finish = () => {};
  vi.stubGlobal("fetch", async (_path: string, { method = "GET", body }: RequestInit) => {
    if (method === "PATCH") {
      saved.push(JSON.parse(String(body)).localVm.mode);
      await new Promise<void>((resolve) => (finish = resolve));
    }
    return Response.json({ daemonUp: true, runtime: "podman", container: "missing", mode: saved.at(-1) ?? "shared" });
  });
  const page = await renderPage(<ComputersSettingsPage />);
  await click(button("Per bot"));
  await page.unmount();
  const again = await renderPage(<ComputersSettingsPage />);
  await click(button("Shared"));
  expect(saved).toEqual(["per-bot"]);
  await act(async () => finish());
  await act(() => vi.waitFor(() => expect(saved).toEqual(["per-bot", "shared"])));
  await act(async () => finish());
  await again.unmount();
});
