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
  const count = (line: string) => requests.filter((request) => request === line).length;
  const page = await renderPage(<ComputersSettingsPage />);
  await click(button("Prepare Cua desktop"));
  expect(count("POST /api/local-computer/pull")).toBe(1);
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(count("GET /api/local-computer")).toBe(3);
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Could not prepare the Cua desktop");

  await page.unmount();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(count("GET /api/local-computer")).toBe(3);
});
