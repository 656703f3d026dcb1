// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { VoiceChannelSettings } from "./voice-channel-settings";

test("a change of a live call setting keeps what another person has changed meanwhile", async () => {
  const { take } = installFakeBackend();
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <VoiceChannelSettings bot={fakeBot("b")} />
    </AppStoreContext>,
  );
  const select = (index: number) => document.querySelectorAll("select")[index] as HTMLSelectElement;
  async function choose(index: number, value: string, stored: object): Promise<object> {
    await act(async () => {
      select(index).value = value;
      select(index).dispatchEvent(new Event("change", { bubbles: true }));
    });
    await act(async () => (await take("GET /api/bots/b/channels/sonvik")).respond({ install: { settings: stored } }));
    const { body, respond } = await take("PUT /api/bots/b/channels/sonvik/settings");
    await act(async () => respond({ install: { settings: body } }));
    return body;
  }
  await act(async () => (await take("GET /api/bots/b/channels/sonvik")).respond({ install: { settings: {} } }));
  await act(() => vi.waitFor(() => expect(select(1)).toBeTruthy()));

  expect(await choose(1, "es", { voice: "quartz" })).toEqual({ voice: "quartz", language: "es" });
  await act(() => vi.waitFor(() => expect(select(0).value).toBe("quartz")));
  expect(await choose(0, "cedar", { voice: "quartz", language: "fr" })).toEqual({ voice: "cedar", language: "fr" });
});
