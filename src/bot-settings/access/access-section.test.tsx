// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { BotAccessSection } from "./access-section";

test("a double click removes one always-allowed tool, not also the one that moves into its place", async () => {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const apps = { canUseConnectedApps: false, connectedAppsConfigured: false, connectedAppsEnabled: false };
  const derived = { patch() {}, engine: undefined, approvalMode: "ask", canCoordinate: false, ...apps } as const;
  const sectionWith = (tool: string) => (
    <AppStoreContext value={store}>
      <BotAccessSection bot={fakeBot("b", { alwaysAllow: [tool] })} derived={derived} />
    </AppStoreContext>
  );
  const page = await renderPage(sectionWith("bash"));
  const clickRemove = (detail: number) => {
    const remove = document.querySelector('[aria-label$="from always allowed"]');
    return act(async () => remove?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));
  };
  await clickRemove(1);
  await page.rerender(sectionWith("edit"));
  await clickRemove(2);
  expect(requests.map(({ body }) => body)).toEqual([{ alwaysAllowRemoval: "bash" }]);
  await page.unmount();
});
