// @vitest-environment happy-dom
import { act, type ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PENDING_RESTORE_KEY } from "@/lib/backups/browser-state";
import { readQuietHours, saveQuietHours } from "@/lib/notifications/quiet-hours";
import { pushState } from "@/lib/phone/push";
import { type AppState, AppStoreProvider, useAppStore, useDispatch } from "@/store";
import { installFakeBackend } from "@/store/fake-backend";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { AppSettingsDialog } from "./app-settings-dialog";
import { MascotEyesPicker, MascotStylePicker } from "./appearance/mascot-pickers";
import { AccountDeletionFlow } from "./general/delete-account-setting";
import { DictationEngineSetting } from "./general/dictation-engine-setting";
import { NotificationPermissionSetting } from "./general/notification-permission-setting";
import { QuietHoursSetting } from "./general/preference-rows";
import { ProfileNameSetting } from "./general/profile-name-setting";
import { TourReplayButton } from "./general/welcome-replay-setting";
import { FinishRestoreScreen } from "./restore/finish-restore-screen";

// happy-dom has no canvas, which the plush mascot draws on.
vi.mock("@/mascot/plush/plush-mascot", () => ({ PlushMascot: () => null }));

let backend: ReturnType<typeof installFakeBackend>;
let state: AppState;
let dispatch: ReturnType<typeof useDispatch>;
let unmount: () => Promise<void>;
beforeEach(() => {
  localStorage.clear();
  backend = installFakeBackend();
});
afterEach(async () => {
  await unmount();
  vi.unstubAllGlobals();
});

function StoreProbe() {
  state = useAppStore((all) => all);
  dispatch = useDispatch();
  return null;
}

async function renderSettings(element: ReactNode): Promise<void> {
  ({ unmount } = await renderPage(
    <AppStoreProvider>
      <StoreProbe />
      {element}
    </AppStoreProvider>,
  ));
}

/** Responds to a pending request and returns its body. */
async function respondTo(route: string, json: object, status = 200) {
  const request = await backend.take(route);
  await act(async () => request.respond(json, status));
  return request.body;
}

test.each([
  { bridge: undefined, shown: "general" },
  { bridge: { remoteClient: { active: true } }, shown: "appearance" },
])("a request for a hidden section is corrected to $shown", async ({ bridge, shown }) => {
  vi.stubGlobal("vyr", bridge);
  await renderSettings(<AppSettingsDialog />);
  await act(async () => dispatch({ type: "toggleAppSettings", open: true, section: "computer" }));
  expect(state.appSettingsSection).toBe(shown);
});

test("a name that could not be saved stays in the field, with the reason", async () => {
  await renderSettings(<ProfileNameSetting />);
  await fill(" Mara ");
  const field = document.querySelector("input");
  await act(async () => field?.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(await respondTo("PUT /api/config", { error: "Storage is full" }, 500)).toEqual({ profile: { name: "Mara" } });
  expect([field?.value, document.querySelector("[role=alert]")?.textContent]).toEqual([" Mara ", "Storage is full"]);
});

test("a name is saved at a pause in typing, and the field keeps what was typed", async () => {
  await renderSettings(<ProfileNameSetting />);
  await fill("Mara ");
  expect(await respondTo("PUT /api/config", { profile: { name: "Mara" } })).toEqual({ profile: { name: "Mara" } });
  expect(document.querySelector("input")?.value).toBe("Mara ");
});

test("an emptied time of the quiet hours is not stored, and the stored one shows again", async () => {
  // Earlier versions could store an empty start time.
  saveQuietHours({ enabled: true, start: "", end: "07:00" });
  expect(readQuietHours()).toEqual({ enabled: true, start: "22:00", end: "07:00" });
  await renderSettings(<QuietHoursSetting />);
  const field = document.querySelector("input");
  await fill("");
  expect([field?.value, readQuietHours().start]).toEqual(["", "22:00"]);
  await act(async () => field?.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(field?.value).toBe("22:00");
  await fill("23:15");
  expect([field?.value, readQuietHours().start]).toEqual(["23:15", "23:15"]);
});

test("the tour starts only once its replay is saved, which also completes the welcome flow", async () => {
  await renderSettings(<TourReplayButton />);
  await click(button("Replay app tour"));
  await respondTo("PUT /api/config", {}, 500);
  expect(state.tourOpen).toBe(false);
  await click(button("Replay app tour"));
  expect(await respondTo("PUT /api/config", {})).toMatchObject({ onboarding: { hintsSeen: [], version: 1 } });
  expect(state.tourOpen).toBe(true);
});

test("deleting the account in the app needs the whole word, and can be taken back", async () => {
  await renderSettings(<AccountDeletionFlow />);
  await respondTo("GET /api/account/deletion-status", {}, 500);
  await click(button("Try again")); // an unknown status must not look like "not scheduled"
  await respondTo("GET /api/account/deletion-status", {});
  await click(button("Delete account"));
  await fill("DELET");
  expect(button("Delete my account").hasAttribute("disabled")).toBe(true);
  await fill(" delete ");
  await click(button("Delete my account"));
  const scheduled = { has_pending_deletion: true, deletion_scheduled_for: "2031-05-04T12:00Z" };
  await respondTo("POST /api/account/request-deletion", { error: "No connection" }, 502); // only the response was lost
  await respondTo("GET /api/account/deletion-status", scheduled);
  await click(button("Keep my account"));
  await respondTo("POST /api/account/cancel-deletion", { error: "Too late" }, 409);
  await respondTo("GET /api/account/deletion-status", scheduled);
  expect(document.body.textContent).toMatch(/scheduled for deletion on .*2031.*Too late/);
});

test("only plush mascots have a choice of eyes", async () => {
  await renderSettings([<MascotStylePicker key="look" />, <MascotEyesPicker key="eyes" />]);
  expect(() => button("Simple")).toThrow();
  await click(button("Plush"));
  await click(button("Simple"));
  expect(localStorage.getItem("orvanebot.mascot-eyes.v1")).toBe("simple");
});

test.each([
  { platform: "linux", options: ["Whisper on Orvane (cloud)"] },
  { platform: "win32", options: ["On this PC (Windows Speech)", "Whisper on Orvane (cloud)"] },
])("the dictation engines on $platform", async ({ platform, options }) => {
  vi.stubGlobal("vyr", { platform, speechStart() {}, onSpeechTranscript() {}, onSpeechEnd() {} });
  await renderSettings(<DictationEngineSetting />);
  expect(Array.from(document.querySelectorAll("option"), ({ textContent }) => textContent)).toEqual(options);
});

test.each([
  { status: "unsupported", text: /^$/ },
  { status: "denied", text: /phone’s settings\.$/ },
  { status: "prompt", text: /Turn on$/ },
] as const)("the notification row while $status", async ({ status, text }) => {
  pushState.change({ status });
  await renderSettings(<NotificationPermissionSetting />);
  expect(document.body.textContent).toMatch(text);
});

test("the restore gate waits for a restart, reports an invalid state, and gives way to another restore", async () => {
  const STATUS = "GET /api/workspace-backup/status";
  const onObsolete = vi.fn();
  localStorage.setItem(PENDING_RESTORE_KEY, "r1");
  await renderSettings(<FinishRestoreScreen restoreId="r1" onObsolete={onObsolete} />);
  await respondTo(STATUS, { pendingRestore: true });
  await click(button("Retry"));
  await respondTo(STATUS, { lastRestoreId: "r1" });
  await respondTo("POST /api/workspace-backup/client-state", { clientState: { other: "x" } });
  expect(document.querySelector("[role=alert]")?.textContent).toContain("Invalid backup browser state");
  await click(button("Retry"));
  await respondTo(STATUS, { lastRestoreId: "r0" });
  expect([onObsolete.mock.calls.length, localStorage.getItem(PENDING_RESTORE_KEY)]).toEqual([1, null]);
});
