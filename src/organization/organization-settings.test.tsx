// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { button, click, renderPage } from "@/ui/test-page";
import { OrganizationSettings } from "./organization-settings";

const SIGN_IN = "Sign in with your organisation";

let page: Awaited<ReturnType<typeof renderPage>>;
let pushState: (state: unknown) => Promise<void>;
let resolveBegin: (state: unknown) => void;
let rejectBegin: (reason: Error) => void;
const begin = vi.fn(
  () =>
    new Promise((resolve, reject) => {
      resolveBegin = resolve;
      rejectBegin = reject;
    }),
);
const unsubscribe = vi.fn();

const pageText = () => document.body.textContent;

async function renderSettings(bridge: object = {}): Promise<void> {
  vi.stubGlobal("vyr", {
    organization: {
      state: async () => ({ status: "signed-out" }),
      begin,
      onState: (listener: (state: unknown) => void) => {
        pushState = (state) => act(async () => listener(state));
        return unsubscribe;
      },
    },
    ...bridge,
  });
  page = await renderPage(<OrganizationSettings />);
}

beforeEach(() => vi.clearAllMocks());
afterEach(async () => {
  await page.unmount();
  vi.unstubAllGlobals();
});

test("a state that is pushed during the sign-in beats its answer, and a second press sends nothing", async () => {
  await renderSettings();
  await click(button(SIGN_IN));
  await click(button("Opening browser…"));
  expect(begin).toHaveBeenCalledTimes(1);
  await pushState({ status: "connected", organization: { name: "Acme" }, expiresAt: Number.POSITIVE_INFINITY });
  await act(async () => resolveBegin({ status: "connecting" }));
  expect(pageText()).toContain("Acme");
  expect(pageText()).toContain("No company models are available yet.");
  expect(pageText()).not.toContain("Expires");
});

test("a failure is shown until the status changes, but not after a pushed state", async () => {
  await renderSettings();
  await click(button(SIGN_IN));
  await act(async () => rejectBegin(new Error("offline")));
  expect(pageText()).toContain("Could not complete this action.");
  await click(button(SIGN_IN));
  await pushState({ status: "connecting" });
  await act(async () => rejectBegin(new Error("offline")));
  expect(pageText()).not.toContain("Could not complete this action.");
});

test("a notice reports a failure after the settings have closed", async () => {
  await renderSettings();
  await click(button(SIGN_IN));
  await page.unmount();
  await act(async () => rejectBegin(new Error("offline")));
  expect(shownNotices.get().notices).toMatchObject([
    { text: expect.stringContaining("Could not complete this action."), isError: true },
  ]);
});

test("an unreadable first state offers a refresh, and an unreadable push changes nothing", async () => {
  const refresh = async () => ({ status: "signed-out" });
  const organization = { state: async () => null, refresh, onState: () => unsubscribe };
  await renderSettings({ organization });
  expect(pageText()).toContain("Could not load the organization connection. Try Refresh.");
  await click(button("Refresh"));
  expect(button(SIGN_IN)).toBeDefined();
  await page.unmount();
  expect(unsubscribe).toHaveBeenCalled();

  await renderSettings();
  await pushState({ status: "surprise" });
  expect(button(SIGN_IN)).toBeDefined();
});

test("a remote client manages no connection", async () => {
  await renderSettings({ remoteClient: { active: true } });
  expect(pageText()).toBe("Connect an organization in the desktop app on this computer.");
});
