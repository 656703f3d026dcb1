// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { DeploymentsScreen } from "./deployments-screen";

test("an app that is deleted during a slow refresh does not come back", async () => {
  const { take } = installFakeBackend();
  const site = { botId: "b", botName: "Bo", slug: "site", name: "Site", status: "active", url: "http://site/" };
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <DeploymentsScreen onBack={() => {}} />
    </AppStoreContext>,
  );
  await act(async () => (await take("GET /api/deployments")).respond({ apps: [site] }));
  await act(() => vi.waitFor(() => button("Delete Site")));

  await click(button("Refresh deployments"));
  const refresh = await take("GET /api/deployments");
  await click(button("Delete Site"));
  await click(button("Delete and take down"));
  await act(async () => (await take("DELETE /api/bots/b/apps/site")).respond({}));
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain("Nothing deployed yet")));

  await act(async () => refresh.respond({ apps: [site] }));
  const repeated = await take("GET /api/deployments");
  expect(document.body.textContent).toContain("Nothing deployed yet");
  await act(async () => repeated.respond({ apps: [] }));
});
