// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { Group } from "@/lib/records/group";
import { AppStoreProvider } from "@/store";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeGroup, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { BotThreadSwitcher, GroupThreadSwitcher } from "./store-switchers";
import "./switcher-popover"; // Imported here, so that loading it does not count towards a test's timeout.

afterEach(() => vi.unstubAllGlobals());

test("a working group can switch and delete its other threads, but not delete the open one or start one", async () => {
  const backend = installFakeBackend();
  const tasks = ["open", "other"].map((threadId) => ({ threadId, title: threadId, createdAt: 0 }));
  const group: Partial<Group> = { id: "g", threadId: "open", tasks, working: true, busyBotId: null };
  const { unmount } = await renderPage(
    <AppStoreProvider>
      <GroupThreadSwitcher group={group as Group} />
    </AppStoreProvider>,
  );
  await click(button("All threads 2"));
  await act(() => vi.dynamicImportSettled());
  const [deleteOpen, deleteOther] = document.querySelectorAll<HTMLElement>('[aria-label="Delete thread"]');
  const disabled = '[disabled], [aria-disabled="true"]';
  expect([deleteOpen, button("New thread")].map((control) => control?.matches(disabled))).toEqual([true, true]);

  await act(async () => document.querySelectorAll<HTMLElement>("[data-thread-title]")[1]?.click());
  await backend.take("POST /api/groups/g/tasks/other");
  await act(async () => deleteOther?.click());
  await click(button("Delete thread")); // the button in the dialog
  await backend.take("DELETE /api/groups/g/tasks/other");
  await unmount();
});

test("a bot that waits in a group chat is listed, and its entry opens the group chat", async () => {
  installFakeBackend();
  const store = createAppStore();
  const bot = fakeBot("b");
  const group = fakeGroup("g", { tasks: [{ threadId: "g-t1", title: "", createdAt: 1, waitingBotId: "a" }] });
  store.dispatch({ type: "hydrate", bots: [bot, fakeBot("a")], groups: [group], sections: [], computerControl: {} });
  const { unmount } = await renderPage(
    <AppStoreContext value={store}>
      <BotThreadSwitcher bot={bot} />
    </AppStoreContext>,
  );
  await click(button("All threads 2"));
  await act(() => vi.dynamicImportSettled());
  await act(async () => document.querySelector<HTMLElement>("[data-attention] button")?.click());
  expect(store.state().selectedId).toBe("g");
  await unmount();
});
