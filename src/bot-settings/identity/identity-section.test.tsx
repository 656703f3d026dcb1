// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { fill, renderPage } from "@/ui/test-page";
import { useBotSettingsDerived } from "../use-bot-settings-derived";
import { BotIdentitySection } from "./identity-section";

afterEach(() => vi.unstubAllGlobals());

const BOT = fakeBot("b", { name: "Ada" });

function Section() {
  return <BotIdentitySection bot={BOT} derived={useBotSettingsDerived(BOT)} />;
}

test("an emptied name stays empty while the user copies the new one from another window", async () => {
  installFakeBackend();
  const store = createAppStore();
  store.dispatch({ type: "botAdded", bot: BOT });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <Section />
    </AppStoreContext>,
  );
  const name = () => document.querySelector<HTMLInputElement>("input[maxlength='100']");
  await act(async () => name()?.focus());
  await fill("", name() ?? undefined);
  // Browsers also dispatch `focusout` when the window loses focus. The field then stays the active element.
  await act(async () => name()?.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(name()?.value).toBe("");
  await act(async () => name()?.blur());
  expect(name()?.value).toBe("Ada");
  await page.unmount();
});
