// @vitest-environment happy-dom
import { act } from "react";
import { afterAll, expect, test, vi } from "vitest";
import { RemoteAgentSettingsPanel } from "@/bot-settings/remote/remote-agent-settings-panel";
import { installLocalBackendInterception } from "@/orvane/backend/router/interception";
import { registerConfigRoutes } from "@/orvane/backend/routes/config";
import { registerUnsupportedFeatureRoutes } from "@/orvane/backend/routes/unsupported-features";
import { AppStoreProvider } from "@/store";
import { FakeEventSource, fakeBot } from "@/store/fake-backend";
import { button, click, renderPage } from "@/ui/test-page";

afterAll(() => vi.unstubAllGlobals());

test("the app's own backend refuses a remote bot's profile and voice with sentences", async () => {
  vi.stubGlobal("EventSource", FakeEventSource);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  registerConfigRoutes();
  registerUnsupportedFeatureRoutes();
  installLocalBackendInterception();
  const page = await renderPage(
    <AppStoreProvider>
      <RemoteAgentSettingsPanel bot={fakeBot("b1")} />
    </AppStoreProvider>,
  );
  const alerts = () => Array.from(document.querySelectorAll('[role="alert"]'), ({ textContent }) => textContent);

  await act(() => import("@/voice/settings/voice-engine-settings"));
  await vi.waitFor(() => button("Hear this voice"));
  await click(button("Hear this voice"));
  await vi.waitFor(() => expect(alerts()).toContainEqual(expect.stringContaining("OrvaneBot")));
  await click(button("Agent notifications"));
  await vi.waitFor(() => expect(alerts()).toContain("Not available in OrvaneBot: PATCH /api/bots/b1/profile"));
  await act(async () => {});
  expect(document.querySelectorAll("[aria-busy=true]")).toHaveLength(0);
  await page.unmount();
});
