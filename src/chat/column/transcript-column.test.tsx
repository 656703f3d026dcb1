// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeText } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { TranscriptColumn } from "./transcript-column";

test.each([
  { sender: "the user", sendId: "sent", isFollowing: true },
  { sender: "a routine", sendId: undefined, isFollowing: false },
])("a new message from $sender scrolls to the end: $isFollowing", async ({ sendId, isFollowing }) => {
  const store = createAppStore();
  const column = (...messages: readonly ReturnType<typeof fakeText>[]) => (
    <AppStoreContext value={store}>
      <TranscriptColumn label="Thread" threadId="t" messages={messages} hasMore={false}>
        {(view) => (view.isFollowing ? "at the end" : "reading")}
      </TranscriptColumn>
    </AppStoreContext>
  );
  const earlier = fakeText("earlier", { at: 1 });
  const page = await renderPage(column(earlier));
  const log = document.querySelector('[role="log"]');
  Object.defineProperties(log, { scrollHeight: { value: 900 }, clientHeight: { value: 100 } });
  await act(async () => log?.dispatchEvent(new WheelEvent("wheel", { deltaY: -100 })));
  expect(log?.textContent).toContain("reading");
  await page.rerender(column(earlier, fakeText("new", { role: "user", at: Date.now(), sendId })));
  expect(log?.textContent).toContain(isFollowing ? "at the end" : "reading");
  await page.unmount();
});

test.each([
  { role: "bot", isLoading: true },
  { role: "user", isLoading: false },
] as const)("if all loaded messages are from the $role, earlier ones load at once: $isLoading", async (page) => {
  const store = createAppStore();
  const dispatch = vi.spyOn(store, "dispatch");
  const { unmount } = await renderPage(
    <AppStoreContext value={store}>
      <TranscriptColumn label="Thread" threadId="t" messages={[fakeText("step", { role: page.role })]} hasMore>
        {() => null}
      </TranscriptColumn>
    </AppStoreContext>,
  );
  expect(dispatch.mock.calls).toEqual(page.isLoading ? [[{ type: "loadOlderMessages", threadId: "t" }]] : []);
  await unmount();
});
