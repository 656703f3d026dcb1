// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { useBotSettingsDerived } from "../use-bot-settings-derived";
import { SoulSection } from "./soul-section";

const BLURB = `Write the report. ${"Check every number. ".repeat(20)}`.trim();

afterEach(() => vi.unstubAllGlobals());

function Section({ bot }: { readonly bot: Bot }) {
  return <SoulSection bot={bot} derived={useBotSettingsDerived(bot)} />;
}

function FirstBot() {
  const bot = useAppStore(({ bots }) => bots[0]);
  return bot && <Section bot={bot} />;
}

test.each([
  { isSoulSaved: true, soul: BLURB, description: "Write the report." },
  { isSoulSaved: false, soul: "", description: BLURB },
  { isSoulSaved: false, soul: "Written in another window", description: BLURB },
])("a blurb is cut only once its text is saved as the soul ($soul)", async ({ isSoulSaved, soul, description }) => {
  const { take, requests } = installFakeBackend();
  const store = createAppStore();
  let stored = fakeBot("b", { description: BLURB, soul: "" });
  store.dispatch({ type: "botAdded", bot: stored });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <FirstBot />
    </AppStoreContext>,
  );
  const soulFile = await take("GET /api/bots/b/soul");
  await act(async () => soulFile.respond({ soul: "" }));

  /** Simulates the backend, which saves the other fields of a patch even if it rejects the soul. */
  async function respondToSave() {
    const { body, respond } = await take("PATCH /api/bots/b");
    const { soul: sent, ...others } = body;
    const isRefused = sent !== undefined && !isSoulSaved;
    stored = { ...stored, ...(isRefused ? { ...others, soul } : body) };
    await act(async () => (isRefused ? respond({ error: "No agent" }, 502) : respond({ bot: stored })));
    if (!isRefused) return;
    const reload = await take("GET /api/bots/b");
    await act(async () => reload.respond({ bot: stored }));
  }
  await click(button("Move instructions into SOUL.md"));
  await respondToSave();
  if (isSoulSaved) await respondToSave();
  await act(async () => void store.flushBotPatches("b"));
  expect(requests).toEqual([]);
  expect(stored).toMatchObject({ description, soul });
  await page.unmount();
});

test("a soul is shown without the marker lines of its blocks", async () => {
  installFakeBackend();
  const store = createAppStore();
  const soul = "Be kind.\n\n<!-- about-you -->\n## About the person I work for\n- Call them Ada.\n<!-- /about-you -->";
  store.dispatch({ type: "botAdded", bot: fakeBot("b", { soul }) });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <FirstBot />
    </AppStoreContext>,
  );
  await vi.waitFor(() => expect(document.body.textContent).toContain("Call them Ada."));
  expect(document.body.textContent).not.toContain("<!--");
  await page.unmount();
});
