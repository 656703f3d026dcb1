// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { ConnectorsPanel } from "./connectors-panel";

afterEach(() => vi.unstubAllGlobals());

test("a failed check of the connected apps is reported as such, whatever the device", async () => {
  let credentialStore = "ok";
  vi.stubGlobal("fetch", async () => Response.json({ cards: [], services: {}, credentialStore }));
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <ConnectorsPanel />
    </AppStoreContext>,
  );
  credentialStore = "unavailable";
  await click(button("Refresh connection status"));
  const alerts = () => [...document.querySelectorAll("[role=alert], [role=status]")].map((alert) => alert.textContent);
  await vi.waitFor(() => expect(alerts().join()).toContain("could not be checked just now"), 2000);
  expect(alerts().join()).not.toContain("Mac");
});
