// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { Configuration } from "@/lib/records/config";
import type { OptionsMessage } from "@/lib/records/message";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend } from "@/store/fake-backend";
import { fakeBot } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, renderPage } from "@/ui/test-page";
import { SpotlightTips } from "./spotlight-tips";

test("after the first request is answered, its tip stays but highlights nothing: the answer is in its place", async () => {
  installFakeBackend();
  vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockReturnValue(new DOMRect(100, 100, 80, 30));
  const card = { title: "", subtitle: "date", options: [], requestId: "r", tool: "bash" };
  const request = { id: "r", role: "bot", kind: "options", at: 1, parentId: null, card } satisfies OptionsMessage;
  const bot = fakeBot("b", { messages: [request], activeLeafId: "r" });
  const store = createAppStore();
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  store.dispatch({ type: "select", id: "b" });
  const onboarding = { completedAt: "2026-01-01", version: 1 };
  store.dispatch({ type: "configStatus", config: { onboarding } as Configuration });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <div data-tour="approval" />
      <SpotlightTips />
    </AppStoreContext>,
  );
  const highlight = () => document.querySelector(".coach-mark-ring");
  await act(() => vi.dynamicImportSettled());
  await act(async () => new Promise(requestAnimationFrame)); // for the measurement of the highlighted element
  expect(highlight()).not.toBeNull();

  const message = { ...request, card: { ...card, answered: "Allow" } };
  await act(async () => store.dispatch({ type: "messagePatched", threadId: bot.threadId, message }));
  button("Got it");
  expect(highlight()).toBeNull();
  await page.unmount();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});
