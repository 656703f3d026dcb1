// @vitest-environment happy-dom
import type { UpdaterState } from "@shared/bridge";
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { button, click, renderPage } from "@/ui/test-page";
import { AndroidUpdateCard, IosUpdateCard } from "./phone-update-cards";
import { UpdateBanner } from "./update-banner";
import { bannerTexts, updateStatusText } from "./update-texts";

afterEach(() => vi.unstubAllGlobals());

test.each<{ state: UpdaterState; row: string; banner?: string }>([
  { state: { status: "idle", message: "up-to-date" }, row: "You're on the latest version we know of." },
  { state: { status: "idle", message: "No feed." }, row: "No feed." },
  { state: { status: "downloading", percent: 42.6 }, row: "Downloading 43%", banner: "43%" },
  {
    state: { status: "error", message: "net::ERR" },
    row: "Update failed: net::ERR",
    banner: "Couldn't reach the update server.",
  },
  {
    state: { status: "error", message: "Locked. Quit and reopen it.", retryable: false },
    row: "Update failed: Locked. Quit and reopen it.",
    banner: "Locked. Quit and reopen Orvane before trying the update again.",
  },
])("the texts for $state", ({ state, row, banner }) => {
  expect(updateStatusText(state)).toBe(row);
  if (banner) expect(bannerTexts(state, "Orvane")[1]).toBe(banner);
});

test("a dismissed banner comes back when the state moves on, and a pressed button waits for the next state", async () => {
  const updater = { onState: vi.fn(), install: vi.fn(async () => {}) };
  vi.stubGlobal("vyr", { updater });
  await import("./update-card");
  await renderPage(<UpdateBanner />);
  const reportState = (state: UpdaterState) => act(async () => updater.onState.mock.lastCall?.[0](state));
  await reportState({ status: "available", version: "2.0.0" });
  await click(await vi.waitFor(() => button("Later")));
  expect(document.body.textContent).toBe("");
  await reportState({ status: "downloaded", version: "2.0.0" });
  await click(button("Restart to update"));
  await click(button("Restarting…"));
  expect(updater.install).toHaveBeenCalledOnce();
  await reportState({ status: "error", message: "Disk full" });
  expect(button("Try again").ariaDisabled).toBeFalsy();

  await click(button("Later"));
  expect(document.body.textContent).toBe("");
  await reportState({ status: "checking" });
  await reportState({ status: "error", message: "Disk full" });
  expect(document.body.textContent).toContain("Disk full");
});

test("the iOS card checks by itself and the Android card does not; each offers its store's next step", async () => {
  const actions = { onCheck: vi.fn(), onUpdate: vi.fn(), onOpenStore: vi.fn(), onOpenTestFlight: vi.fn() };
  const page = await renderPage(<AndroidUpdateCard state={{ status: "idle" }} {...actions} />);
  await page.rerender(<AndroidUpdateCard state={{ status: "available" }} {...actions} />);
  await click(button("Update"));
  await page.rerender(<IosUpdateCard state={{ status: "idle" }} {...actions} />);
  await page.rerender(<IosUpdateCard state={{ status: "unavailable" }} {...actions} />);
  await click(button("Open TestFlight"));
  expect(Object.values(actions).map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0, 1]);
});
