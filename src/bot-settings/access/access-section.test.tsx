// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import type { Webhook } from "@/lib/records/webhook";
import { createAppStore } from "@/store/app-store";
import { fakeBot } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { useBotSettingsDerived } from "../use-bot-settings-derived";
import { BotAccessSection } from "./access-section";

afterEach(() => vi.unstubAllGlobals());

const BOT = fakeBot("b");

function Section() {
  return <BotAccessSection bot={BOT} derived={useBotSettingsDerived(BOT)} />;
}

test("a webhook shows when it was last called, because the number of its calls is unknown", async () => {
  vi.stubGlobal("fetch", async () => Response.json({}));
  const store = createAppStore();
  const webhook = (id: string, fields: Partial<Webhook>): Webhook => ({
    ...{ id, endpointId: id, name: id, prompt: "", botId: "b", runOn: "cloud", enabled: true },
    ...{ createdAt: 0, updatedAt: 0, deliveryCount: 0, ...fields },
  });
  const called = webhook("Orders", { lastReceivedAt: new Date(2020, 2, 4).getTime(), deliveryCount: 1 });
  store.dispatch({ type: "webhookPatched", webhook: called });
  store.dispatch({ type: "webhookPatched", webhook: webhook("Returns", {}) });
  await renderPage(
    <AppStoreContext value={store}>
      <Section />
    </AppStoreContext>,
  );
  const text = document.body.textContent;
  expect(text).toContain("OrdersActiveLast delivery: Mar 4");
  expect(text).toContain("ReturnsActiveNo deliveries yet");
});
