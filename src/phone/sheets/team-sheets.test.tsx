// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { PhoneTeamMenuSheet } from "./team-sheets";

afterEach(() => vi.unstubAllGlobals());

test("a team gets the name of another one only after a confirmation, because that merges them", async () => {
  const { take, requests } = installFakeBackend();
  const store = createAppStore();
  const bots = [fakeBot("Ben", { section: "Work" })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: ["Work", "Home"], computerControl: {} });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <PhoneTeamMenuSheet team="Work" onClose={() => {}} />
    </AppStoreContext>,
  );
  await click(button("Rename team"));
  await fill("Home", document.querySelector("input")!);
  await click(button("Save name"));
  expect(requests).toEqual([]);
  await click(button("Move bots"));
  expect((await take("PATCH /api/sidebar-sections?section=Work")).body).toEqual({ name: "Home" });
  await page.unmount();
});
