// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeGroup } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { PhoneGroupRow } from "./phone-group-row";

test("a group chat's row does not count a deleted bot", async () => {
  const store = createAppStore();
  const groups = [fakeGroup("g", { memberIds: ["a", "deleted"] })];
  store.dispatch({ type: "hydrate", bots: [fakeBot("a")], groups, sections: [], computerControl: {} });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <PhoneGroupRow groupId="g" />
    </AppStoreContext>,
  );
  expect(document.body.textContent).toContain("1 member");
  await page.unmount();
});
