// @vitest-environment happy-dom
import { companionStateSchema } from "@shared/bridge/remote-access";
import { afterEach, expect, test, vi } from "vitest";
import { closeAllNotices, shownNotices } from "@/lib/notices/notices";
import { renderPage } from "@/ui/test-page";
import { INITIAL_PAIRING_FLOW } from "./flow";
import { PhonePairing } from "./phone-pairing";
import { PhonePairingFlow } from "./phone-pairing-flow";
import type { PhonePairingState } from "./phone-pairing-state";
import type { PairingVariant } from "./step-layout";
import { viewOf } from "./use-phone-pairing";

let page: Awaited<ReturnType<typeof renderPage>>;
afterEach(() => page.unmount());

const tailnetName = "mara.ts.net";
const companion = companionStateSchema.parse({ enabled: true, tailnetName, devices: [] });
const device = { id: "phone", name: "Phone", lastSeenAt: 0, cloudZoravarAccess: false };
const active = { ...INITIAL_PAIRING_FLOW, active: true };
const signedOut = { available: true, status: "signed-out" } as const;

/** The names of the buttons; a disabled one is in brackets. */
async function buttonsFor(variant: PairingVariant, changes: Partial<PhonePairingState>): Promise<readonly string[]> {
  const pairing = new PhonePairing();
  const controller = { ...pairing, ...viewOf({ ...pairing.store.get(), ...changes }) };
  page = await renderPage(<PhonePairingFlow controller={controller} variant={variant} />);
  return [...document.querySelectorAll("button")].map(({ disabled, textContent }) =>
    disabled ? `(${textContent})` : textContent,
  );
}

test.each<{ variant: PairingVariant; state: Partial<PhonePairingState>; buttons: readonly string[] }>([
  { variant: "settings", state: {}, buttons: ["(Pair a device)"] },
  { variant: "settings", state: { companion }, buttons: ["Pair a device"] },
  {
    variant: "settings",
    state: { companion: { ...companion, devices: [device] }, isOpeningPairing: true },
    buttons: ["(Pair another device)"],
  },
  { variant: "onboarding", state: { companion }, buttons: ["Set up another device", "Not now"] },
  {
    variant: "settings",
    state: { companion, flow: active, account: signedOut, email: "mara@example" },
    buttons: ["Back", "(Email me a code)", "Pair on this Wi-Fi instead"],
  },
  {
    variant: "onboarding",
    state: {
      companion,
      flow: active,
      account: signedOut,
      email: "mara@example.com",
      isCodeSent: true,
      code: "1234567",
    },
    buttons: [
      "Back",
      "(Verify and continue)",
      "Use another email",
      "Pair over Tailscale",
      "Pair on this Wi-Fi instead",
    ],
  },
  {
    variant: "settings",
    state: { companion, flow: active, account: { ...signedOut, available: false } },
    buttons: ["Back", "Try secure access again", "Pair on this Wi-Fi instead"],
  },
  {
    variant: "settings",
    state: { companion, flow: { ...active, pairingAttempted: true } },
    buttons: ["Create a new code", "Cancel"],
  },
  { variant: "settings", state: { companion, flow: { ...active, pairedDeviceName: "Phone" } }, buttons: ["Done"] },
])("the $variant variant offers $buttons", async ({ variant, state, buttons }) => {
  expect(await buttonsFor(variant, state)).toEqual(buttons);
});

test("without a link, the user types the code", async () => {
  const pairing = { token: "", code: "123456", expiresAt: 0 };
  await buttonsFor("settings", { companion: { ...companion, pairing }, flow: { ...active, pairingAttempted: true } });
  expect(document.body.textContent).toContain("enter this manual code.123456");
  expect(document.querySelector("img")).toBeNull();
  expect(document.body.textContent).not.toContain("Code expires");
});

test("a device that could not be removed is reported after the page was left, and can be removed from there", async () => {
  const revoke = vi.fn(async () => companion).mockRejectedValueOnce(new Error("The companion is busy"));
  vi.stubGlobal("vyr", { companion: { state: async () => companion, revoke } });
  const pairing = new PhonePairing();
  const close = pairing.open();
  const removal = pairing.act((bridge) => bridge.revoke("phone"));
  close();
  await removal;
  const [notice] = shownNotices.get().notices;
  expect(notice).toMatchObject({ title: "Remote access", isError: true });
  notice?.action?.run();
  expect(revoke).toHaveBeenCalledTimes(2);
  closeAllNotices();
  vi.unstubAllGlobals();
});
