// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { Group } from "@/lib/records/group";
import { AppStoreProvider } from "@/store";
import { installFakeBackend } from "@/store/fake-backend";
import { button, click, renderPage } from "@/ui/test-page";
import { GroupThreadSwitcher } from "./store-switchers";
import "./switcher-popover"; // Loaded here, so that the time it takes does not count as the test's.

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
  await backend.take("DELETE /api/groups/g/tasks/other");
  await unmount();
});
