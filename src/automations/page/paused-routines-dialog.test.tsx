// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, renderPage } from "@/ui/test-page";
import { PausedRoutinesDialog } from "./paused-routines-dialog";

test("a double click resumes one routine, not also the one that moves into its place", async () => {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const others = { bots: [], groups: [], onClose() {}, onEdit() {}, onOpenRoom() {} };
  const work = { prompt: "", botId: "b", target: "bot", runOn: "nibb", enabled: false } as const;
  const times = { durationMinutes: 30, rememberLastRun: false, nextRunAt: null, createdAt: 0, updatedAt: 0 };
  const dialogWith = (id: string) => (
    <AppStoreContext value={store}>
      <PausedRoutinesDialog
        routines={[{ id, name: id, ...work, ...times, schedule: { type: "once", at: 1 } }]}
        {...others}
      />
    </AppStoreContext>
  );
  const page = await renderPage(dialogWith("a"));
  const clickResume = (detail: number) =>
    act(async () => button("Resume").dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));
  await clickResume(1);
  await page.rerender(dialogWith("b"));
  await clickResume(2);
  expect(requests.map(({ route }) => route)).toEqual(["PATCH /api/routines/a"]);
  await page.unmount();
});
