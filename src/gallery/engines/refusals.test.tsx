// @vitest-environment happy-dom
import { act } from "react";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { EnginesSettingsPage } from "@/engines/settings/engines-settings-page";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { installLocalBackendInterception } from "@/orvane/backend/router/interception";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet } from "@/orvane/backend/router/router";
import { registerUnsupportedFeatureRoutes } from "@/orvane/backend/routes/unsupported-features";
import { AppStoreProvider } from "@/store";
import { FakeEventSource } from "@/store/fake-backend";
import { click, fill, renderPage } from "@/ui/test-page";
import { SAMPLE_ENGINES } from "./sample-engines";

const REFUSAL = "Engine management isn't part of OrvaneBot — everything runs on your Orvane cloud computer.";

let page: Awaited<ReturnType<typeof renderPage>>;
beforeAll(() => {
  vi.stubGlobal("EventSource", FakeEventSource);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // The sample engines with the app's own backend, whose only engine has none of these controls.
  registerGet("/api/instances", () => jsonResponse({ instances: SAMPLE_ENGINES.map(withSignedOutState) }));
  registerUnsupportedFeatureRoutes();
  installLocalBackendInterception();
});
afterAll(() => vi.unstubAllGlobals());
beforeEach(async () => {
  page = await renderPage(
    <AppStoreProvider>
      <EnginesSettingsPage />
    </AppStoreProvider>,
  );
  await vi.waitFor(() => engineCard("claude"));
});
afterEach(() => page.unmount());

/** Returns the engine in signed-out state, if it is Codex or Antigravity. Returns others unchanged. */
function withSignedOutState(engine: EngineInstance): EngineInstance {
  if (!["codex", "antigravity"].includes(engine.instanceId)) return engine;
  return { ...engine, snapshot: { state: "available", authenticated: false } };
}

function engineCard(id: string): Element {
  const found = document.querySelector(`[data-engine-card="${id}"]`);
  if (!found) throw new Error(`There is no card of ${id}`);
  return found;
}

async function clickButtonIn(scope: Element | Document, name: string): Promise<void> {
  const button = [...scope.querySelectorAll("button")].findLast(({ textContent }) => textContent === name);
  if (!button) throw new Error(`There is no button "${name}"`);
  await click(button);
}

async function chooseOption(value: string, select: HTMLSelectElement | null): Promise<void> {
  if (!select) throw new Error("There is no select field");
  await act(async () => {
    select.value = value;
    select.dispatchEvent(new Event("change", { bubbles: true }));
  });
}

async function expectRefusal(scope: Element, sentence: string): Promise<void> {
  const alerts = () => Array.from(scope.querySelectorAll('[role="alert"]'), ({ textContent }) => textContent);
  await vi.waitFor(() => expect(alerts()).toContain(sentence));
  expect(scope.querySelectorAll("[aria-busy=true]")).toHaveLength(0);
}

test.each([
  { id: "claude-work", name: "Sign in to Claude" },
  { id: "codex", name: "Connect ChatGPT" },
  { id: "antigravity", name: "Sign in with Google" },
  { id: "claude", name: "Update Claude on this server" },
  { id: "claude", name: "Update Claude" },
  { id: "claude", name: "Reset" },
  { id: "claude", name: "Sign out of Claude", confirm: "Sign out of Claude" },
  { id: "claude/qa#1", name: "Remove account", confirm: "Remove account" },
])("the app's backend refuses $name of $id with a sentence", async ({ id, name, confirm }) => {
  await clickButtonIn(engineCard(id), name);
  if (confirm) await clickButtonIn(document, confirm);
  await expectRefusal(engineCard(id), REFUSAL);
});

test("the app's backend refuses a name, a path, an icon and a new account with a sentence", async () => {
  const hermes = engineCard("hermes");
  await clickButtonIn(hermes, "Set CLI…");
  await fill("/opt/hermes", hermes.querySelector<HTMLInputElement>('[aria-label="Hermes custom CLI path"]'));
  await clickButtonIn(hermes, "Save");
  await expectRefusal(hermes, REFUSAL);
  await chooseOption("xai", hermes.querySelector("select"));
  await expectRefusal(hermes, "Not available in OrvaneBot: PATCH /api/instances/hermes/icon");

  await clickButtonIn(document, "Add Claude account");
  const form = [...document.querySelectorAll("form")].at(-1);
  await fill("Home", form?.querySelector("input") ?? null);
  await clickButtonIn(document, "Add Claude account");
  await expectRefusal(document.body, "Not available in OrvaneBot: POST /api/instances/claude-accounts");
});
