// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeGroup, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { InstructionsRow } from "./instructions-row";

afterEach(() => vi.unstubAllGlobals());

test("closing unchanged instructions does not undo what another device has changed meanwhile", async () => {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const row = (bulletin: string) => (
    <AppStoreContext value={store}>
      <InstructionsRow group={fakeGroup("g", { bulletin })} isReadOnly={false} isOlder={false} />
    </AppStoreContext>
  );
  const page = await renderPage(row("Be brief"));
  await click(button("Be brief"));
  await page.rerender(row("Be thorough"));
  await act(async () => document.querySelector("textarea")?.blur());
  expect(button("Be thorough")).toBeDefined();
  expect(requests).toEqual([]);
});
