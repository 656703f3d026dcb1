// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { AppStoreProvider } from "@/store";
import { installFakeBackend } from "@/store/fake-backend";
import { button, renderPage } from "@/ui/test-page";
import { TurnErrorCard } from "./turn-error-card";

const ENGINE: EngineInstance = {
  instanceId: "codex",
  driverKind: "codex",
  displayName: "Codex",
  access: "subscription",
  snapshot: { state: "unavailable" },
  install: { command: { linux: "./install", darwin: "./install", win32: "./install" } },
  models: { default: "", options: [] },
  capabilities: {},
};

let page: Awaited<ReturnType<typeof renderPage>>;
beforeEach(() => void installFakeBackend());
afterEach(async () => {
  await page.unmount();
  vi.unstubAllGlobals();
});

const card = (engine: EngineInstance, detail = "spawn codex ENOENT") => (
  <AppStoreProvider>
    <TurnErrorCard messageId="m1" error={{ detail }} engine={engine} onRetry={() => {}} />
  </AppStoreProvider>
);
const pageText = () => document.body.textContent;

test("a turn whose engine is not ready offers its setup, and a retry once it is", async () => {
  page = await renderPage(card(ENGINE));
  await vi.waitFor(() => expect(pageText()).toContain("Install Codex"));
  expect(() => button("Retry")).toThrow();
  await page.rerender(card(ENGINE, "Stopped: safety_check_failed"));
  expect(pageText()).not.toContain("Install Codex");
  await page.rerender(card({ ...ENGINE, snapshot: { state: "available" } }));
  button("Retry");
  expect(pageText()).not.toContain("Install Codex");
});
