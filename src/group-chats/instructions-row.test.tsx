// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeGroup, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { InstructionsRow } from "./instructions-row";

afterEach(() => vi.unstubAllGlobals());

async function renderRow(bulletin: string, { isOpen = true } = {}) {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const row = (shown: string) => (
    <AppStoreContext value={store}>
      <InstructionsRow group={fakeGroup("g", { bulletin: shown })} isReadOnly={false} isOlder={false} />
    </AppStoreContext>
  );
  const page = await renderPage(row(bulletin));
  if (isOpen) await click(button(bulletin));
  return { ...page, requests, receiveChange: (changed: string) => page.rerender(row(changed)) };
}
const field = () => document.querySelector("textarea") as HTMLTextAreaElement;

test("closing unchanged instructions does not undo what another device has changed meanwhile", async () => {
  const { requests, receiveChange } = await renderRow("Be brief");
  await receiveChange("Be thorough");
  await act(async () => field().blur());
  expect(button("Be thorough")).toBeDefined();
  expect(requests).toEqual([]);
});

async function typeInstructions(text: string) {
  await act(async () => {
    Reflect.set(HTMLTextAreaElement.prototype, "value", text, field());
    field().dispatchEvent(new Event("input", { bubbles: true }));
  });
}

test("typed instructions are saved when another chat opens, and kept if that is refused", async () => {
  const { requests, unmount } = await renderRow("Be brief");
  await typeInstructions("Be kind");
  await unmount();
  expect(requests).toMatchObject([{ route: "PATCH /api/groups/g", body: { bulletin: "Be kind" } }]);
  await act(async () => requests[0]?.respond({ error: "Refused" }, 500));
  await renderRow("Be brief");
  expect(field().value).toBe("Be kind");
  await act(async () => field().blur());
});

test("refused instructions do not replace newer ones when the chat is only looked at", async () => {
  const first = await renderRow("Be brief");
  await typeInstructions("Be kind");
  await first.unmount();
  await act(async () => first.requests[0]?.respond({ error: "Changed elsewhere" }, 409));
  const { requests, unmount } = await renderRow("Be bold", { isOpen: false });
  await unmount();
  expect(requests).toEqual([]);
});
