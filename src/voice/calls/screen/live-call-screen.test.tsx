// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { runBackHandler } from "@/lib/overlays/back-handlers";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { startBotCall } from "../bot-call";
import { LiveCallScreen } from "./live-call-screen";

vi.mock("@/lib/layout/layout-class", () => ({ currentLayoutClass: () => "phone", useIsPhoneLayout: () => true }));
vi.mock("../bot-call", () => ({ requestVoicePlayer: async () => null, startBotCall: vi.fn() }));
vi.mock("@/mascot", () => ({ BotAvatar: () => null }));
afterEach(() => vi.unstubAllGlobals());

test("Back on the phone ends a call that is still being checked, which then does not start", async () => {
  const { take } = installFakeBackend();
  const onClose = vi.fn();
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <LiveCallScreen bot={fakeBot("b", { name: "Juno" })} repeatedRequests={0} onClose={onClose} />
    </AppStoreContext>,
  );
  const channels = await take("GET /api/bots/b/channels");
  expect(document.querySelector("[role=dialog]")?.textContent).toContain("Connecting…");
  await act(async () => expect(runBackHandler()).toBe(true));
  expect(onClose).toHaveBeenCalledOnce();
  await act(async () => channels.respond({ channels: [{ id: "sonvik", installed: true }] }));
  expect(startBotCall).not.toHaveBeenCalled();
});
