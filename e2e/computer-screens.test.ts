import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { restingBox } from "./resting-box";

/**
 * Tests the screens for computers that the real backend and shell do not support. The gallery shows these screens with
 * a scripted backend and shell.
 */

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

/** Opens a gallery screen in a new browser context, because the app stores the selected bot and tab. */
async function openScreen(name: string): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width: 1100, height: 750 } });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await page.goto(`${app.address}/gallery?screen=${name}`);
  return page;
}

const button = (scope: Page | Locator, name: string) => scope.getByRole("button", { name, exact: true });
const panelOf = (page: Page) => page.getByRole("region", { name: "Bot's computer", exact: true });
/** Returns the requests so far that contain a text. */
const requests = (page: Page, text: string) =>
  page.evaluate((text) => window.galleryServer?.requests.filter((line) => line.includes(text)) ?? [], text);
const bridgeCalls = (page: Page, member: string) =>
  page.evaluate((member) => window.scriptedDesktop?.calls.filter((line) => line.startsWith(member)) ?? [], member);
const pressInDialog = (page: Page, name: string) => button(page.getByRole("alertdialog"), name).click();

describe("the computer panel", () => {
  test("creates, shows and deletes a Local VM, and asks for pictures only while they can be seen", async () => {
    const page = await openScreen("computer-screens");
    const panel = panelOf(page);
    const picture = button(panel, "Open Ledger's live desktop");
    const countScreenshots = async () => (await requests(page, "/screenshot")).length;
    await button(panel, "Create Ledger's VM").click();
    await picture.waitFor();
    await expectAccessible(page);

    await button(panel, "Routines").click();
    await button(page, "Work or rest").click(); // The screen of a busy bot is fetched every 3 seconds.
    const before = await countScreenshots();
    await page.waitForTimeout(4000);
    expect(await countScreenshots()).toBe(before);
    await panel.getByRole("button", { name: /^Computer/ }).click();
    await expect.poll(countScreenshots).toBeGreaterThan(before + 1);
    await expect.poll(() => button(panel, "Delete this bot's VM").isDisabled()).toBe(true);
    await button(page, "Work or rest").click();

    await button(panel, "Delete this bot's VM").click();
    await pressInDialog(page, "Cancel");
    expect(await requests(page, "/local-computer/remove")).toEqual([]);
    await button(panel, "Delete this bot's VM").click();
    await pressInDialog(page, "Delete Ledger's Local VM");
    await button(panel, "Create Ledger's VM").waitFor();
  });

  test("reports a VM that never starts after 15 checks, and replaces it", async () => {
    const page = await openScreen("computer-screens");
    await page.clock.install();
    const panel = panelOf(page);
    await button(page, "VMs never start").click();
    await button(panel, "Create Ledger's VM").click();
    await expect.poll(() => requests(page, "/local-computer/run")).toHaveLength(1);
    const problem = panel.getByText("The desktop is still starting. Open Settings → Local VM.");
    for (let wait = 0; wait < 40 && !(await problem.isVisible()); wait++) await page.clock.runFor(1000);
    await problem.waitFor();
    // The page requests the desktop when the VM runs, and again after each of 15 waits.
    const sent = await requests(page, "/api/bots/ledger/local-computer");
    expect(sent.slice(sent.findIndex((line) => line.includes("/run")) + 1)).toHaveLength(16);

    await button(page, "VMs never start").click();
    await button(panel, "Replace Ledger's VM").click();
    await pressInDialog(page, "Replace Ledger's VM");
    const picture = button(panel, "Open Ledger's live desktop");
    for (let wait = 0; wait < 40 && !(await picture.isVisible()); wait++) await page.clock.runFor(1000);
    await picture.waitFor();
    expect(await problem.count()).toBe(0);
    expect(await requests(page, "/local-computer/remove")).toHaveLength(1);
    expect(await requests(page, "/local-computer/run")).toHaveLength(2);
  });

  test("takes control for the live desktop, and hands it back however that ends", async () => {
    const page = await openScreen("computer-screens");
    const panel = panelOf(page);
    await button(panel, "Create Ledger's VM").click();
    await button(page, "Ask for help").click();
    await panel.getByText("asked for your hands: Please sign in to the bank").waitFor();
    await button(panel, "Take control").click();
    await panel.getByText("You have the wheel").waitFor();
    await button(page, "Close the desktop window").click();
    await button(panel, "Take control").waitFor();

    await page.evaluate(() => window.scriptedDesktop?.failures.set("viewer.open", "No window for you"));
    await button(panel, "Take control").click();
    await panel.getByText("No window for you").waitFor();
    await expect.poll(() => button(panel, "Take control").isEnabled()).toBe(true);
    expect(await panel.getByText("You have the wheel").count()).toBe(0);

    // Select another bot before the user has been given control.
    await page.evaluate(() => {
      window.scriptedDesktop?.failures.clear();
      window.galleryServer?.setFaults({ delayMs: 600_000, only: "POST /api/bots/ledger/computer/control" });
    });
    const opened = await bridgeCalls(page, "viewer.open");
    const isHeld = () =>
      page.evaluate(async () => (await (await fetch("/api/bots/ledger/computer/control")).json()).held);
    const countControlRequests = async () => (await requests(page, "POST /api/bots/ledger/computer/control")).length;
    const before = await countControlRequests();
    await button(panel, "Take control").click();
    await page.locator("[data-sidebar-bot-row]").nth(1).click();
    await expect.poll(countControlRequests).toBe(before + 1);
    await page.evaluate(() => window.galleryServer?.setFaults({}));
    await expect.poll(countControlRequests).toBe(before + 2); // The request that releases the computer.
    await expect.poll(isHeld).toBe(false);
    expect(await bridgeCalls(page, "viewer.open")).toEqual(opened);
  });

  test("offers six destinations, each of which can be chosen or says why not", async () => {
    const page = await openScreen("computer-screens");
    const panel = panelOf(page);
    const destinations = panel.getByRole("group", { name: "Computer destination" });
    const chooseDestination = (name: string) => destinations.getByRole("button", { name }).click();
    await destinations.waitFor();
    expect(await destinations.getByRole("button").count()).toBe(6);
    const disabledReason = (name: string) => destinations.getByRole("button", { name }).getAttribute("title");
    await expect.poll(() => disabledReason("This computer")).toContain("Enable");
    await expect.poll(() => disabledReason("Browser")).toContain("not available");

    await chooseDestination("Off");
    await panel.getByText("This bot's computer is off").waitFor();
    await chooseDestination("Auto"); // The backend resolves "Auto" to the VM.
    await button(panel, "Open Local VM setup").waitFor();

    await button(panel, "Enable local control (Beta)").click();
    await panel.getByText("Ready for bots explicitly assigned").waitFor();
    await chooseDestination("This computer");
    await panel.getByText("Ready for approved bot actions.").waitFor();
    expect(await bridgeCalls(page, "screenFrame")).toEqual([]); // Linux displays its screen only in the preview.
    await page.getByLabel("System").selectOption("macos");
    await panel.getByAltText("Ledger's screen").waitFor();
    await page.getByLabel("System").selectOption("wayland");
    await panel.getByText("Ubuntu on Xorg").first().waitFor();

    await chooseDestination("Cloud");
    await panel.getByRole("searchbox").waitFor();
    await button(panel, "Terminal").waitFor();
  });

  test("asks for macOS permissions, and tries again once when the user comes back", async () => {
    const page = await openScreen("computer-screens");
    await page.getByLabel("System").selectOption("macos");
    await button(panelOf(page), "Open System Settings").click();
    await expect.poll(() => bridgeCalls(page, "permOpenSettings")).toHaveLength(2);
    await page.evaluate(() => {
      for (let nth = 0; nth < 2; nth++) window.dispatchEvent(new Event("focus"));
    });
    await panelOf(page).getByText("Allow control of this computer").waitFor({ state: "detached" });
    expect(await bridgeCalls(page, "retry")).toHaveLength(1);
  });

  test("previews the screen, and stops every track when the preview ends or the panel closes", async () => {
    const page = await openScreen("computer-screens");
    const panel = panelOf(page);
    await page.evaluate(() => {
      const tracks: MediaStreamTrack[] = [];
      Object.assign(window, { tracks });
      navigator.mediaDevices.getDisplayMedia = async () => {
        const canvas = document.createElement("canvas");
        const context = canvas.getContext("2d");
        let frames = 0;
        setInterval(() => context?.fillRect(0, 0, frames++ % 9, 9), 50); // An unchanged canvas sends no frames.
        const stream = canvas.captureStream(10);
        tracks.push(...stream.getTracks());
        return stream;
      };
    });
    const states = () =>
      page.evaluate(() =>
        (window as unknown as { tracks: MediaStreamTrack[] }).tracks.map((track) => track.readyState),
      );
    await button(panel, "Start preview").click();
    await panel.getByText("Sharing", { exact: true }).waitFor();
    expect(await states()).toEqual(["live"]);
    await button(panel, "Stop preview").click();
    await expect.poll(states).toEqual(["ended"]);
    await button(panel, "Start preview").click();
    await button(panel, "Stop preview").waitFor();
    await button(panel, "Close").click();
    await expect.poll(states).toEqual(["ended", "ended"]);

    // Simulate closing the panel and then choosing a screen.
    await page.evaluate(() => {
      const { mediaDevices } = navigator;
      const getScreen = mediaDevices.getDisplayMedia;
      mediaDevices.getDisplayMedia = async () => {
        await new Promise((resolve) => window.addEventListener("chosen", resolve));
        return getScreen();
      };
    });
    const toggle = page.getByRole("button", { name: "Bot's computer", exact: true });
    await toggle.click();
    await button(panel, "Start preview").click();
    await panel.getByText("Waiting for screen selection…").waitFor();
    await button(panel, "Close").click();
    await panel.waitFor({ state: "detached" });
    await page.evaluate(() => window.dispatchEvent(new Event("chosen")));
    await expect.poll(states).toEqual(["ended", "ended", "ended"]);
  });
});

describe("the live browser", () => {
  const picture = (page: Page) => page.getByAltText("Live bot browser");
  const inputs = (page: Page) => page.evaluate(() => [...(window.liveBrowserServer?.inputs ?? [])]);

  async function takeControl(page: Page): Promise<void> {
    await picture(page).waitFor();
    await button(page, "Take control").click();
    await button(page, "Return to bot").waitFor();
    await expect.poll(() => picture(page).getAttribute("tabindex")).toBe("0");
  }

  test("a click lands on the same point at any size, and typing arrives in order over a slow link", async () => {
    const page = await openScreen("live-browser");
    await takeControl(page);
    await expectAccessible(page);
    for (const width of [1100, 1500]) {
      await page.setViewportSize({ width, height: 750 });
      const before = (await inputs(page)).length;
      await picture(page).click();
      await expect
        .poll(async () => (await inputs(page)).slice(before).find(({ eventType }) => eventType === "mousePressed"))
        .toMatchObject({ x: expect.closeTo(640, -1), y: expect.closeTo(360, -1), button: "left", clickCount: 1 });
    }
    await page.evaluate(() => window.galleryServer?.setFaults({ delayMs: 60, only: "/browser/action" }));
    const text = "Hello world";
    await page.keyboard.type(text, { delay: 100 });
    const typedText = async () => (await inputs(page)).map((input) => input.text ?? "").join("");
    await expect.poll(typedText).toBe(text);

    await page.keyboard.down("a");
    await button(page, "Browser menu").focus();
    await expect.poll(async () => (await inputs(page)).at(-1)).toMatchObject({ eventType: "keyUp", key: "a" });
    const acknowledged = await page.evaluate(() => window.liveBrowserServer?.acknowledged ?? []);
    expect(new Set(acknowledged).size).toBe(acknowledged.length);
    expect(acknowledged.length).toBeGreaterThan(1);
  });

  test("a cut stream is tried five times, and then offers to reconnect", async () => {
    const page = await openScreen("live-browser");
    await picture(page).waitFor();
    await button(page, "Break the frames").click();
    const broken = page.getByText("A browser frame could not be decoded.");
    await broken.waitFor();
    await button(page, "Break the frames").click();
    await broken.waitFor({ state: "detached" });
    await page.clock.install();
    await button(page, "Refuse streams").click();
    await button(page, "Cut the stream").click();
    const ended = page.getByText("Browser connection ended. Reconnect to continue watching.");
    for (let seconds = 0; seconds < 60 && !(await ended.isVisible()); seconds++) await page.clock.runFor(1000);
    await ended.waitFor();
    await button(page, "Refuse streams").click();
    await button(page, "Reconnect").click();
    await picture(page).waitFor();
    await button(page, "Control elsewhere").click();
    await page.getByText("Live view paused for human control").waitFor();
  });

  test("profiles are made, renamed and deleted, and a list that changed elsewhere is reloaded", async () => {
    const page = await openScreen("live-browser");
    await picture(page).waitFor();
    await button(page, "Browser profiles").click();
    const dialog = page.getByRole("dialog", { name: "Browser profiles" });
    await dialog.getByText("Manage profiles").click();
    const createProfile = async (name: string) => {
      await dialog.getByLabel("New profile name").fill(name);
      await button(dialog, "Create profile").click();
    };
    await createProfile("  Travel ");
    await button(dialog, "Travel").click();
    await dialog.getByLabel("Profile name", { exact: true }).fill("Trips");
    await page.keyboard.press("Enter");
    await button(dialog, "Trips").waitFor();

    await page.evaluate(() => {
      const state = window.galleryServer?.state;
      const profile = { id: "profile-0", name: "From elsewhere" };
      if (state) state.config = { ...state.config, browserProfiles: [...state.config.browserProfiles, profile] };
    });
    await createProfile("Mine");
    await dialog.getByText("The browser profiles were changed in another window.").waitFor();
    await button(dialog, "From elsewhere").waitFor();
    expect(await button(dialog, "Mine").count()).toBe(0);
    await expectAccessible(page);

    await dialog.getByLabel("Browser profile", { exact: true }).selectOption("Trips");
    await dialog.waitFor({ state: "detached" });
    await picture(page).waitFor();
    await expect.poll(() => page.evaluate(() => window.liveBrowserServer?.viewerCount)).toBe(1);
    await page.evaluate(() => {
      const work = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Work or rest");
      work?.click();
    });
    await button(page, "Browser profiles").click();
    await dialog.getByText("Manage profiles").click();
    const remove = button(dialog, "Delete Trips");
    await expect.poll(() => remove.getAttribute("title")).toContain("Ledger is still running.");
    expect(await remove.isDisabled()).toBe(true);
    await button(dialog, "Delete Accounting").click();
    await pressInDialog(page, "Delete");
    await button(dialog, "Accounting").waitFor({ state: "detached" });
  });
});

test("an action that fails after the user has gone to the live browser is reported there", async () => {
  const page = await openScreen("live-browser");
  const panel = panelOf(page);
  await panel.getByAltText("Live bot browser").waitFor();
  await page.evaluate(() => fetch("/api/bots/ledger", { method: "PATCH", body: JSON.stringify({ computer: "vm" }) }));
  await page.evaluate(() =>
    window.galleryServer?.setFaults({ delayMs: 600_000, refuse: "writes", only: "/local-computer/run" }),
  );
  await button(panel, "Create Ledger's VM").click();
  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent("orvane:panel-view", { detail: { view: "browser" } })),
  );
  await panel.getByAltText("Live bot browser").waitFor();
  await page.evaluate(() => window.galleryServer?.setFaults({}));
  const failure = panel.getByRole("alert").getByText("The scripted server refused this request.");
  await failure.waitFor();
  await button(panel, "Computer").click();
  await button(panel, "Create Ledger's VM").waitFor();
  expect(await failure.count()).toBe(0);
});

test("on the phone each gesture arrives as one event, and unplugging it returns to the Computer tab", async () => {
  const page = await openScreen("android");
  const panel = panelOf(page);
  await button(panel, "Android").click();
  await panel.getByAltText("Sample phone screen").waitFor();
  await expectAccessible(page);
  const screen = panel.getByRole("application");
  await screen.scrollIntoViewIfNeeded();
  const box = await restingBox(screen);
  const pointInScreen = (x: number, y: number) => [box.x + box.width * x, box.y + box.height * y] as const;
  const events = async () =>
    (await bridgeCalls(page, "input")).map((call) => JSON.parse(call.slice(call.indexOf("{"))));

  await page.mouse.click(...pointInScreen(0.02, 0.5)); // Outside the picture.
  await page.mouse.click(...pointInScreen(0.5, 0.5));
  await expect.poll(events).toMatchObject([{ type: "tap", x: expect.closeTo(0.5, 1), y: expect.closeTo(0.5, 1) }]);
  await page.mouse.move(...pointInScreen(0.5, 0.7));
  await page.mouse.down();
  await page.mouse.move(...pointInScreen(0.5, 0.3), { steps: 4 });
  await page.mouse.up();
  // Dispatch all wheel events at once, because a pause between two of them would end the gesture.
  await screen.evaluate((element) => {
    for (let nth = 0; nth < 5; nth++) element.dispatchEvent(new WheelEvent("wheel", { deltaY: 200, cancelable: true }));
  });
  await expect.poll(async () => (await events()).length).toBe(3);
  await page.keyboard.press("a");
  await page.keyboard.press("Escape");
  await expect.poll(async () => (await events()).at(-1)).toEqual({ type: "key", key: "back" });
  expect((await events()).map(({ type }) => type)).toEqual(["tap", "swipe", "swipe", "text", "key"]);

  await button(page, "Unplug one").click();
  await panel.getByText("accept the “Allow USB debugging” prompt").waitFor();
  await button(page, "Unplug all").click();
  await panel.getByText("This bot's computer is off").waitFor();
  expect(await button(panel, "Android").count()).toBe(0);
});

test("of two desktops at most one takes input, overlays hide both, and leaving releases the hold", async () => {
  const page = await openScreen("two-desktops");
  await button(panelOf(page), "Open two desktops").click();
  const pane = (name: string) => page.getByRole("region", { name: `${name}'s Local VM` });
  const interactiveViews = () =>
    page.locator("[data-interactive]").evaluateAll((views) => views.map((view) => (view as HTMLElement).dataset.view));
  const views = page.locator("[data-native-view]");
  const visibleViews = () => views.evaluateAll((all) => all.filter((view) => !(view as HTMLElement).hidden).length);
  await expect.poll(() => page.getByText("Live · watch-only").count()).toBe(2);
  await page.evaluate(() => {
    // Click both buttons at the same time; only the first click has an effect.
    for (const each of document.querySelectorAll("button")) if (each.textContent === "Take control") each.click();
  });
  await pane("Ledger").getByText("You have control").waitFor();
  await expect.poll(interactiveViews).toEqual(["local-vm-workspace:left"]);
  await button(pane("Scout"), "Take control").click();
  await pane("Scout").getByText("You have control").waitFor();
  await expect.poll(interactiveViews).toEqual(["local-vm-workspace:right"]);
  await expectAccessible(page);

  await page.keyboard.press("Control+k");
  await expect.poll(visibleViews).toBe(0);
  await page.keyboard.press("Escape");
  await expect.poll(visibleViews).toBe(2);

  const isComputerHeld = (id: string) =>
    page.evaluate(async (id) => (await (await fetch(`/api/bots/${id}/computer/control`)).json()).held, id);
  await expect.poll(async () => [await isComputerHeld("ledger"), await isComputerHeld("scout")]).toEqual([false, true]);
  await page.locator("[data-sidebar-bot-row]").nth(2).click();
  await expect.poll(() => isComputerHeld("scout")).toBe(false);
  await expect.poll(() => views.count()).toBe(0);
});

test("the remote aside shows its picture, opens the viewer and creates a schedule", async () => {
  const page = await openScreen("remote-aside");
  const aside = page.getByRole("complementary", { name: "Ledger's computer" });
  await aside.getByAltText("Ledger's VPS desktop preview").waitFor();
  await aside.getByText("Weekdays · 9:30 AM · runs on VM").waitFor();
  await button(aside, "Open Ledger's live desktop").click();
  await expect.poll(() => bridgeCalls(page, "viewer.open")).toEqual([expect.stringContaining("/vps-viewer/ledger")]);
  await button(page, "Close the desktop window").click();
  await expect.poll(() => requests(page, "/computer/viewer-close")).toHaveLength(1);

  await page.evaluate(() => window.galleryServer?.setFaults({ refuse: "writes", only: "/computer/join" }));
  await button(aside, "Take control").click();
  await aside.getByText("The scripted server refused this request.").waitFor();
  await expect
    .poll(() => page.evaluate(async () => (await (await fetch("/api/bots/ledger/computer/control")).json()).held))
    .toBe(false);
  await button(aside, "Create schedule").click();
  await page.getByRole("dialog").waitFor();
  await expectAccessible(page);
});
