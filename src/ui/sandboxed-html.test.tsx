// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { SandboxedHtml } from "./sandboxed-html";
import { renderPage } from "./test-page";

test("a framed page may reload itself, but only once a second", async () => {
  await renderPage(<SandboxedHtml html="<script>location.reload()</script>" sandbox="allow-scripts" title="Page" />);
  const frame = document.querySelector("iframe") ?? document.createElement("iframe");
  Object.defineProperty(frame, "contentWindow", { value: window });
  const first = frame.src;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  window.dispatchEvent(new MessageEvent("message", { source: window, data: { htmlFrame: "an earlier load" } }));
  vi.advanceTimersByTime(500);
  expect(frame.src).toBe(first);
  vi.advanceTimersByTime(500);
  expect(frame.src).not.toBe(first);
});
