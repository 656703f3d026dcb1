// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { SandboxedHtml } from "./sandboxed-html";
import { renderPage } from "./test-page";

test("a framed page may reload itself, but not forever", async () => {
  const now = vi.spyOn(performance, "now").mockReturnValue(5000);
  await renderPage(<SandboxedHtml html="<script>location.reload()</script>" sandbox="allow-scripts" title="Page" />);
  const frame = document.querySelector("iframe") ?? document.createElement("iframe");
  Object.defineProperty(frame, "contentWindow", { value: window });
  const reloadFrame = () => {
    window.dispatchEvent(new MessageEvent("message", { source: window, data: { htmlFrame: "an earlier load" } }));
    return frame.src;
  };
  const first = frame.src;
  expect(reloadFrame()).toBe(first);
  now.mockReturnValue(7000);
  expect(reloadFrame()).not.toBe(first);
  now.mockRestore();
});
