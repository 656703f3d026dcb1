// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { SandboxedHtml } from "./sandboxed-html";
import { renderPage } from "./test-page";

test("a framed page may reload itself, but only once a second", async () => {
  await renderPage(<SandboxedHtml html="<script>location.reload()</script>" sandbox="allow-scripts" title="Page" />);
  const frame = document.querySelector("iframe") ?? document.createElement("iframe");
  const replace = vi.fn();
  const source = { location: { replace } } as never;
  Object.defineProperty(frame, "contentWindow", { value: source });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  window.dispatchEvent(new MessageEvent("message", { source, data: { htmlFrame: "an earlier load" } }));
  vi.advanceTimersByTime(500);
  expect(replace).not.toHaveBeenCalled();
  vi.advanceTimersByTime(500);
  expect(replace).toHaveBeenCalledOnce();
});
