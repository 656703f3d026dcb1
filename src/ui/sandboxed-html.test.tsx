// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { SandboxedHtml } from "./sandboxed-html";
import { renderPage } from "./test-page";

test("a script in the frame can lead to another page, but opens no document or website without a click", async () => {
  const onLink = vi.fn();
  const page = await renderPage(<SandboxedHtml title="Report" html="" sandbox="allow-scripts" onLink={onLink} />);
  onTestFinished(() => page.unmount());
  const frame = document.querySelector("iframe");
  const source = {} as never;
  Object.defineProperty(frame, "contentWindow", { value: source });
  frame?.focus();
  for (const htmlFrameLink of ["next.html?id=3", "report.pdf?x=.html.pdf", "https://a.invalid/b.html"]) {
    window.dispatchEvent(new MessageEvent("message", { source, data: { htmlFrameLink } }));
  }
  expect(onLink.mock.calls).toEqual([
    ["next.html?id=3", true],
    ["report.pdf?x=.html.pdf", false],
  ]);
});
