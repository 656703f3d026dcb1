// @vitest-environment happy-dom
import type { ReactNode } from "react";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { BackupsSection } from "@/backups";
import { ComputersSettingsPage } from "@/computers";
import { installLocalBackendInterception } from "@/orvane/backend/router/interception";
import { registerConfigRoutes } from "@/orvane/backend/routes/config";
import { registerThisPcRoutes } from "@/orvane/backend/routes/this-pc";
import { registerUnsupportedFeatureRoutes } from "@/orvane/backend/routes/unsupported-features";
import { CustomDomainCard } from "@/remote-access/custom-domain/custom-domain-card";
import { FleetSettingsPage } from "@/server-workspaces";
import { UsageBudgetSection } from "@/settings/usage/budget/usage-budget-section";
import { AppStoreProvider } from "@/store";
import { FakeEventSource } from "@/store/fake-backend";
import { button, click, fill, renderPage } from "@/ui/test-page";

/**
 * Tests the sections of a self-hosted installation with the app's own backend, which supports none of their features.
 */

let page: Awaited<ReturnType<typeof renderPage>>;
beforeAll(() => {
  vi.stubGlobal("EventSource", FakeEventSource);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  registerConfigRoutes();

  registerThisPcRoutes();
  registerUnsupportedFeatureRoutes();
  installLocalBackendInterception();
});
afterAll(() => vi.unstubAllGlobals());
afterEach(() => page.unmount());

async function renderSection(section: ReactNode): Promise<void> {
  page = await renderPage(<AppStoreProvider>{section}</AppStoreProvider>);
}

const pageText = () => document.getElementById("root")?.textContent;
const refusalText = (feature: string) =>
  `${feature} isn't part of OrvaneBot — everything runs on your Orvane cloud computer.`;

async function expectRefusal(text: string): Promise<void> {
  const alerts = () => Array.from(document.querySelectorAll("[role=alert]"), ({ textContent }) => textContent);
  await vi.waitFor(() => expect(alerts()).toContain(text));
  expect(document.querySelectorAll("[aria-busy=true]")).toHaveLength(0);
}

test("an export is refused with a sentence", async () => {
  await renderSection(<BackupsSection />);
  await vi.waitFor(() => expect(pageText()).not.toContain("Checking backup availability…"));
  for (const field of document.querySelectorAll<HTMLInputElement>("input[autocomplete=new-password]")) {
    await fill("a long password", field);
  }
  await click(button("Export full backup"));
  await expectRefusal(refusalText("This"));
});

test("there is no computer, and none can be created or deleted", async () => {
  await renderSection(<ComputersSettingsPage />);
  await vi.waitFor(() => expect(pageText()).toContain("Not ready"));
  await vi.waitFor(() => expect(pageText()).toContain("Box is not connected."));
  await vi.waitFor(() => expect(pageText()).toContain("VPS is not configured."));
  await click(button("Delete VM"));
  await click(button("Delete"));
  await expectRefusal(refusalText("Local computer control"));
});

test("the other sections show nothing that could be used", async () => {
  await renderSection(
    <>
      <FleetSettingsPage />
      <UsageBudgetSection budget={null} />
      <CustomDomainCard />
    </>,
  );
  await vi.waitFor(() => expect(pageText()).not.toContain("Loading server address…"));
  expect(pageText()).toBe("Connect your domainEnter your address, then copy the DNS record to your domain provider.");
});
