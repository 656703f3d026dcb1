// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EngineInstance, EngineSnapshot } from "@/lib/records/engine-instance";
import { AppStoreProvider } from "@/store";
import { installFakeBackend } from "@/store/fake-backend";
import { button, click, renderPage } from "@/ui/test-page";
import { OnboardingEnginesStep } from "./onboarding-engines-step";

const engine = (
  instanceId: string,
  snapshot: EngineSnapshot,
  fields: Partial<EngineInstance> = {},
): EngineInstance => ({
  instanceId,
  driverKind: "codex",
  displayName: instanceId,
  access: "subscription",
  snapshot,
  install: {},
  models: { default: "", options: [] },
  capabilities: {},
  ...fields,
});
const READY = engine("Ready one", { state: "available", version: "1.2.0 (stable)" });
const MISSING = engine("Missing one", { state: "unavailable" });
const PLATFORM = engine("Platform", { state: "available" }, { install: undefined });

const setMascot = vi.fn();
const bump = vi.fn();
let backend: ReturnType<typeof installFakeBackend>;
let page: Awaited<ReturnType<typeof renderPage>>;
beforeEach(async () => {
  backend = installFakeBackend();
  page = await renderPage(
    <AppStoreProvider>
      <OnboardingEnginesStep onNext={() => {}} setMascot={setMascot} bump={bump} />
    </AppStoreProvider>,
  );
});
afterEach(async () => {
  await page.unmount();
  vi.unstubAllGlobals();
});

const pageText = () => document.body.textContent;

async function respondToCheck(json: object, status = 200): Promise<void> {
  const request = await backend.take("GET /api/instances");
  await act(async () => request.respond(json, status));
}

test("the engines step reports a failed check, then what it found, and is proud once all are ready", async () => {
  expect(pageText()).toContain("Checking…");
  await respondToCheck({}, 503);
  await vi.waitFor(() => expect(pageText()).toContain("Couldn't check your AI connections."));
  expect(setMascot).toHaveBeenLastCalledWith("searching");

  await click(button("Check again"));
  await respondToCheck({ instances: [MISSING, PLATFORM, READY] });
  await vi.waitFor(() => expect(pageText()).toContain("1 ready · 1 to set up"));
  expect(pageText()).toMatch(/Ready one1\.2\.0Ready.*Missing oneNeeds setup/);
  expect(pageText()).not.toContain("Platform");
  expect(setMascot).toHaveBeenLastCalledWith("curious");

  await click(button("Check again"));
  await respondToCheck({ instances: [READY] });
  await vi.waitFor(() => expect(pageText()).toContain("Everything is ready."));
  expect(setMascot).toHaveBeenLastCalledWith("proud");
  expect(bump).toHaveBeenCalledExactlyOnceWith("success");
});
