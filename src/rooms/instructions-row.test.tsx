// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeGroup, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { InstructionsRow } from "./instructions-row";

afterEach(() => vi.unstubAllGlobals());

async function renderRow(bulletin: string) {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const row = (shown: string) => (
    <AppStoreContext value={store}>
      <InstructionsRow group={fakeGroup("g", { bulletin: shown })} isReadOnly={false} isOlder={false} />
    </AppStoreContext>
  );
  const page = await renderPage(row(bulletin));
  await click(button(bulletin));
  return { ...page, requests, change: (changed: string) => page.rerender(row(changed)) };
}
const field = () => document.querySelector("textarea") as HTMLTextAreaElement;

test("closing unchanged instructions does not undo what another device has changed meanwhile", async () => {
  const { requests, change } = await renderRow("Be brief");
  await change("Be thorough");
  await act(async () => field().blur());
  expect(button("Be thorough")).toBeDefined();
  expect(requests).toEqual([]);
});

test("typed instructions are saved when another chat opens, and kept if that is refused", async () => {
  const { requests, unmount } = await renderRow("Be brief");
  await act(async () => {
    Reflect.set(HTMLTextAreaElement.prototype, "value", "Be kind", field());
    field().dispatchEvent(new Event("input", { bubbles: true }));
  });
  await unmount();
  expect(requests).toMatchObject([{ route: "PATCH /api/groups/g", body: { bulletin: "Be kind" } }]);
  await act(async () => requests[0]?.respond({ error: "Refused" }, 500));
  await renderRow("Be brief");
  expect(field().value).toBe("Be kind");
});
