// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { runBackHandler } from "@/lib/overlays/back-handlers";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { startBotCall } from "../bot-call";
import { INITIAL_CALL_STATE, type LiveCallState } from "../call-engine";
import { LiveCallScreen } from "./live-call-screen";

vi.mock("@/lib/layout/layout-class", () => ({ currentLayoutClass: () => "phone", useIsPhoneLayout: () => true }));
vi.mock("../bot-call", () => ({ requestVoicePlayer: async () => null, startBotCall: vi.fn() }));
vi.mock("@/mascot", () => ({ BotAvatar: () => null }));
afterEach(() => vi.unstubAllGlobals());

const screen = (onClose = () => {}) => (
  <AppStoreContext value={createAppStore()}>
    <LiveCallScreen bot={fakeBot("b", { name: "Juno" })} repeatedRequests={0} onClose={onClose} />
  </AppStoreContext>
);

test("Back on the phone ends a call that is still being checked, which then does not start", async () => {
  const { take } = installFakeBackend();
  const onClose = vi.fn();
  await renderPage(screen(onClose));
  const channels = await take("GET /api/bots/b/channels");
  expect(document.querySelector("[role=dialog]")?.textContent).toContain("Connecting…");
  await act(async () => expect(runBackHandler()).toBe(true));
  expect(onClose).toHaveBeenCalledOnce();
  await act(async () => channels.respond({ channels: [{ id: "sonvik", installed: true }] }));
  expect(startBotCall).not.toHaveBeenCalled();
});

/** Renders the screen with a running call. `change` sets the state of the call. */
async function openRunningCall() {
  const { take } = installFakeBackend();
  vi.mocked(startBotCall)
    .mockReset()
    .mockReturnValueOnce({
      started: Promise.resolve(),
      setMuted: async () => {},
      setTalking: async () => {},
      updateInstructions: async () => {},
      interrupt() {},
      end: async () => [],
    });
  const page = await renderPage(screen());
  const channels = await take("GET /api/bots/b/channels");
  await act(async () => channels.respond({ channels: [{ id: "sonvik", installed: true }] }));
  await vi.waitFor(() => expect(startBotCall).toHaveBeenCalledOnce());
  const [{ onState }] = vi.mocked(startBotCall).mock.lastCall ?? expect.fail();
  const change = (state: Partial<LiveCallState>) => act(async () => onState({ ...INITIAL_CALL_STATE, ...state }));
  return { page, change };
}

test("a call that has dropped says so, also while it is minimized", async () => {
  const { page, change } = await openRunningCall();
  await click(button("Shrink the call"));
  const bar = () => document.querySelector("[data-testid=live-bar]")?.textContent;
  expect(bar()).toContain("Juno");
  await change({ isDropped: true, error: "The call dropped." });
  expect(bar()).toBe("The call dropped.");
  await click(button("The call dropped."));
  expect(document.querySelector("[role=status]")?.textContent).toContain("Not connected");
  await page.unmount();
});

test("screen readers do not announce the bot's words while it is talking", async () => {
  const { page, change } = await openRunningCall();
  const announced = () => document.querySelector('[aria-live=polite]:not([aria-busy="true"])')?.textContent;
  await change({ agentTalking: true, speaking: "One, two" });
  expect(document.body.textContent).toContain("One, two");
  expect(announced()).toBeUndefined();
  await change({ speaking: "One, two, three." });
  expect(announced()).toBe("One, two, three.");
  await page.unmount();
});
