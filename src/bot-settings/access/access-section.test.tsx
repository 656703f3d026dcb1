// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import type { Bot } from "@/lib/records/bot";
import type { Webhook } from "@/lib/records/webhook";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { useBotSettingsDerived } from "../use-bot-settings-derived";
import { BotAccessSection } from "./access-section";

function Section({ bot }: { readonly bot: Bot }) {
  return <BotAccessSection bot={bot} derived={useBotSettingsDerived(bot)} />;
}

test("the webhooks show only what is known: none before they load, and the last call instead of a count", async () => {
  installFakeBackend();
  const store = createAppStore();
  const page = await renderPage(
    <AppStoreContext value={store}>
      <Section bot={fakeBot("b")} />
    </AppStoreContext>,
  );
  const NONE = "No webhooks for this bot.";
  expect(document.body.textContent).not.toContain(NONE); // they have not loaded
  const ingress = { available: true, baseUrl: "" };
  await act(async () => store.dispatch({ type: "webhooksHydrated", webhooks: [], attempts: [], ingress }));
  expect(document.body.textContent).toContain(NONE);

  const webhook = (id: string, fields: Partial<Webhook>): Webhook => ({
    ...{ id, endpointId: id, name: id, prompt: "", botId: "b", runOn: "cloud", enabled: true },
    ...{ createdAt: 0, updatedAt: 0, deliveryCount: 0, ...fields },
  });
  const called = webhook("Orders", { lastReceivedAt: new Date(2020, 2, 4).getTime(), deliveryCount: 1 });
  for (const changed of [called, webhook("Returns", {})]) {
    await act(async () => store.dispatch({ type: "webhookPatched", webhook: changed }));
  }
  const text = document.body.textContent;
  expect(text).toContain("OrdersActiveLast delivery: Mar 4");
  expect(text).toContain("ReturnsActiveNo deliveries yet");
  await page.unmount();
});
