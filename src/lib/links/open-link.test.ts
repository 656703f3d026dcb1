// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { closeAllNotices, shownNotices } from "@/lib/notices/notices";
import { openLink } from "./open-link";

afterEach(() => {
  closeAllNotices();
  vi.unstubAllGlobals();
});

test.each([
  ["opens", async () => undefined, []],
  ["is refused", async () => false, [{ text: "https://orvane.example/a" }]],
  ["finds no browser", () => Promise.reject(new Error("xdg-open is missing")), [{ text: "https://orvane.example/a" }]],
])("the notices after a link that %s", async (_, openExternal, notices) => {
  vi.stubGlobal("vyr", { openExternal });
  openLink("https://orvane.example/a");
  await vi.waitFor(() => expect(shownNotices.get().notices).toMatchObject(notices));
});
