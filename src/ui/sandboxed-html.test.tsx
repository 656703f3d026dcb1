// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { readPageItems } from "@/lib/workspace/page-items";
import { SandboxedHtml } from "./sandboxed-html";
import { renderPage } from "./test-page";

vi.mock("@/lib/workspace/page-items");

test("a page that is replaced while its stored items are read does not appear in place of the new one", async () => {
  const reads: (() => void)[] = [];
  vi.mocked(readPageItems).mockImplementation(() => new Promise((resolve) => reads.push(() => resolve({}))));
  const showPage = (html: string) => <SandboxedHtml html={html} itemsKey="page" sandbox="" title="Page" />;
  const { rerender } = await renderPage(showPage("old"));
  const frame = document.querySelector("iframe") ?? document.createElement("iframe");
  const source = { location: { replace: vi.fn() }, postMessage: vi.fn() };
  Object.defineProperty(frame, "contentWindow", { value: source });
  const finishLoad = (address: string) => {
    const data = { htmlFrame: address.slice(address.indexOf("?") + 1) };
    window.dispatchEvent(new MessageEvent("message", { source: source as never, data }));
  };
  finishLoad(frame.src);
  await rerender(showPage("new"));
  finishLoad(source.location.replace.mock.lastCall?.[0]);
  for (const finishReading of reads) finishReading();
  const page = (html: string) => expect.objectContaining({ html });
  await vi.waitFor(() => expect(source.postMessage).toHaveBeenCalledWith(page("new"), "*"));
  expect(source.postMessage).not.toHaveBeenCalledWith(page("old"), "*");
});

test("a framed page may reload itself or go to itself with another query, but only once a second", async () => {
  const showPage = (query: string) => <SandboxedHtml html="<h1>Page</h1>" query={query} sandbox="" title="Page" />;
  const { rerender } = await renderPage(showPage("?a=1"));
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
  await rerender(showPage("?a=2"));
  expect(replace).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1000);
  expect(replace).toHaveBeenCalledTimes(2);
});
