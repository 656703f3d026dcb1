// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { IdeChatItem } from "./chat-item";

test("each link to a local server opens the page of the paired computer, not one of the phone", async () => {
  const ports = [1, 2, 3, 4, 5].map((port) => `http://localhost:500${port}/`);
  const text = `Open **${ports.join("** or **")}**`;
  const actions = { onOpen() {}, onOpenFile() {}, onOpenPage: vi.fn() };
  const page = await renderPage(<IdeChatItem item={{ k: "assistant", text }} actions={actions} />);
  await act(async () => {
    for (const link of document.querySelectorAll("a")) link.click();
  });
  expect(actions.onOpenPage.mock.calls).toEqual(ports.map((url) => [url]));
  await page.unmount();
});

test("an external image in a reply is only requested when the user asks for it", async () => {
  const actions = { onOpen() {}, onOpenFile() {}, onOpenPage() {} };
  const text = "![Plan](https://a.example/?secret)";
  const page = await renderPage(<IdeChatItem item={{ k: "assistant", text }} actions={actions} />);
  expect(document.querySelector("img")).toBeNull();
  await act(async () => document.querySelector("button")?.click());
  expect(document.querySelector("img")?.src).toBe("https://a.example/?secret");
  await page.unmount();
});
