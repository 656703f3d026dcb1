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

function setUp() {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const sectionOf = (bot: Bot) => (
    <AppStoreContext value={store}>
      <Section bot={bot} />
    </AppStoreContext>
  );
  return { requests, store, sectionOf };
}

function Section({ bot }: { readonly bot: Bot }) {
  return <BotAccessSection bot={bot} derived={useBotSettingsDerived(bot)} />;
}

test("a double click removes one always-allowed tool, not also the one that moves into its place", async () => {
  const { requests, sectionOf } = setUp();
  const page = await renderPage(sectionOf(fakeBot("b", { alwaysAllow: ["bash"] })));
  const clickRemove = (detail: number) => {
    const remove = document.querySelector('[aria-label$="from always allowed"]');
    return act(async () => remove?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));
  };
  await clickRemove(1);
  await page.rerender(sectionOf(fakeBot("b", { alwaysAllow: ["edit"] })));
  await clickRemove(2);
  const removals = requests.flatMap(({ body }) => (JSON.stringify(body)?.includes("alwaysAllowRemoval") ? [body] : []));
  expect(removals).toEqual([{ alwaysAllowRemoval: "bash" }]);
  await page.unmount();
});

test("the webhooks show only what is known: none before they load, and the last call instead of a count", async () => {
  const { store, sectionOf } = setUp();
  const page = await renderPage(sectionOf(fakeBot("b")));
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
