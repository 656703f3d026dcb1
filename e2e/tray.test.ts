import { spawn } from "node:child_process";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";
import { XDisplay } from "@shared/linux/x-display";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { parseAccelerator } from "../shell/host/accelerator";
import { grabHotKey } from "../shell/host/linux/x-hot-keys";
import { signInWithCode } from "./app";
import { makeBotSay, sendMessage } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop, pressInDialog } from "./desktop";
import { canRunSession, openSession, type Session } from "./session";

declare global {
  interface Window {
    clickNotification: () => void;
    isSameDocument?: boolean;
  }
}

const WATCHER = "org.kde.StatusNotifierWatcher";
const READ_ICONS = ["/StatusNotifierWatcher", "org.freedesktop.DBus.Properties.Get", `string:${WATCHER}`];

let session: Session;
let desktop: Desktop;
let app: DesktopApp;
let page: Page;

beforeAll(async () => {
  if (!canRunSession) return;
  session = await openSession();
  session.startPanel();
  desktop = await openDesktop(undefined, undefined, session);
  await startDesktop();
});
afterAll(async () => {
  await desktop?.stop();
  session?.stop();
});

async function startDesktop(): Promise<void> {
  app = await desktop.start();
  page = await app.page();
  await page.getByLabel("Email").waitFor();
  await vi.waitFor(() => expect(trayIcons()).toContain("StatusNotifierItem"), 60_000);
  await vi.waitFor(() => expect(windows()).toHaveLength(1), 10_000);
}

const callBus = (destination: string, ...rest: string[]) =>
  session.run("/usr/bin/dbus-send", "--session", "--print-reply", `--dest=${destination}`, ...rest);
const trayIcons = () => callBus(WATCHER, ...READ_ICONS, "string:RegisteredStatusNotifierItems");
const windows = () =>
  session
    .run("wmctrl", "-lG")
    .split("\n")
    .filter((line) => line.endsWith(" Orvane"));
const isMaximized = () => page.evaluate(async () => (await window.vyr?.windowControls?.state())?.maximized);
const pressClose = () => session.run("wmctrl", "-c", "Orvane");

/**
 * Evaluates an expression and waits for `check` while Playwright is disconnected, because Playwright makes its pages
 * believe that they are visible.
 */
async function evaluateAlone(expression: string, check = async () => {}): Promise<unknown> {
  await page.context().browser()?.close();
  const [port] = readFileSync(join(desktop.data, "browser", "DevToolsActivePort"), "utf8").split("\n");
  const targets = await (await fetch(`http://127.0.0.1:${port}/json`)).json();
  const { webSocketDebuggerUrl } = targets.find(({ url }: { url: string }) => url.startsWith("http://orvanebot."));
  const socket = new WebSocket(webSocketDebuggerUrl);
  await new Promise((resolve) => socket.once("open", resolve));
  const answer = new Promise<string>((resolve) => socket.once("message", (data) => resolve(String(data))));
  const params = { expression, awaitPromise: true, returnByValue: true };
  socket.send(JSON.stringify({ id: 1, method: "Runtime.evaluate", params }));
  const { result } = JSON.parse(await answer).result;
  socket.close();
  await check();
  page = await app.page();
  return result.value;
}

/** Calls a D-Bus method of the icon, as a panel does for a click. */
function clickIcon(path = "/StatusNotifierItem", ...method: string[]): void {
  const owner = /"(:[\d.]+)\/StatusNotifierItem"/.exec(trayIcons())?.[1] ?? "";
  callBus(owner, path, ...(method.length > 0 ? method : ["org.kde.StatusNotifierItem.Activate", "int32:0", "int32:0"]));
}

const clickMenuItem = (id: number) =>
  clickIcon("/MenuBar", "com.canonical.dbusmenu.Event", `int32:${id}`, "string:clicked", "variant:int32:0", "uint32:0");

test.skipIf(!canRunSession)("the close button hides the window, and the tray brings it back as it was", async () => {
  const [place] = windows();
  // The page has not received a click yet. The browser would close such a page without firing `beforeunload`.
  pressClose();
  await expect.poll(windows).toEqual([]);
  expect(await evaluateAlone("document.visibilityState")).toBe("hidden");

  await page.getByLabel("Email").evaluate((field: HTMLInputElement) => {
    field.value = "half an addr";
  });
  clickIcon();
  await expect.poll(windows).toEqual([place]);
  expect(await evaluateAlone("document.visibilityState")).toBe("visible");
  expect(await page.getByLabel("Email").inputValue()).toBe("half an addr");

  for (let time = 0; time < 10; time++) {
    pressClose();
    await expect.poll(windows).toEqual([]);
    clickMenuItem(1);
    await expect.poll(windows).toEqual([place]);
  }

  await page.evaluate(() => window.vyr?.windowControls?.toggleMaximize());
  await expect.poll(isMaximized).toBe(true);
  pressClose();
  await expect.poll(windows).toEqual([]);
  const second = await desktop.start();
  expect(await second.ended).toBe(0);
  await expect.poll(() => windows().length).toBe(1);
  await expect.poll(isMaximized).toBe(true);
  await page.evaluate(() => window.vyr?.windowControls?.toggleMaximize());
  await expect.poll(windows).toEqual([place]);
});

test.skipIf(!canRunSession)("a reload or a crash leaves a hidden window hidden, and it still comes back", async () => {
  await page.evaluate(() => window.vyr?.windowControls?.close());
  await expect.poll(windows).toEqual([]);
  await page.evaluate(() => location.reload());
  await page.getByLabel("Email").waitFor();
  const tools = await page.context().newCDPSession(page);
  const crashed = page.waitForEvent("crash");
  tools.send("Page.crash").catch(() => {});
  await crashed;
  await page.context().browser()?.close(); // A remaining connection would keep the new page visible.
  page = await app.page();
  await page.getByLabel("Email").waitFor();
  expect(windows()).toEqual([]);
  clickIcon();
  await expect.poll(() => windows().length).toBe(1);
  pressClose();
  await expect.poll(windows).toEqual([]);
});

test.skipIf(!canRunSession)("the user is asked before a reload or Quit ends unfinished work", async () => {
  clickIcon();
  await expect.poll(() => windows().length).toBe(1);
  await page.evaluate(() => {
    window.isSameDocument = true;
    window.onbeforeunload = (event) => event.preventDefault();
  });
  const [question] = await Promise.all([page.waitForEvent("dialog"), session.run("xdotool", "key", "ctrl+r")]);
  await question.dismiss();
  clickMenuItem(3);
  const dialog = await app.dialog();
  await pressInDialog(dialog, "Keep open");
  await dialog.context().browser()?.close(); // A remaining connection would keep the page visible.
  expect(await page.evaluate(() => window.isSameDocument)).toBe(true);
  pressClose();
  await expect.poll(windows).toEqual([]);
  await page.evaluate(() => {
    window.onbeforeunload = null;
  });
});

test.skipIf(!canRunSession)("a hidden window stays hidden without a panel, and a new panel gets the icon", async () => {
  expect(windows()).toEqual([]);
  await session.killPanel();
  const second = await desktop.start();
  expect(await second.ended).toBe(0);
  await expect.poll(() => windows().length).toBe(1);
  session.startPanel();
  await expect.poll(trayIcons).toContain("StatusNotifierItem");
  pressClose();
  await expect.poll(windows).toEqual([]);
  await session.killPanel();
  session.startPanel();
  await expect.poll(trayIcons).toContain("StatusNotifierItem");
  expect(windows()).toEqual([]);
});

test.skipIf(!canRunSession)(
  "a reply that ends while the window is hidden notifies and counts in the badge",
  async () => {
    clickIcon();
    await signInWithCode(page, "alex@orvane.local", /mail: (\S+)\)/.exec(app.output())?.[1] ?? "");
    await makeBotSay(page, "Ready");
    const [, port] = /localhost:(\d+)/.exec(app.output()) ?? [];
    await fetch(`http://127.0.0.1:${port}/faults`, { method: "POST", body: '{"pace":1000}' });
    const monitor = spawn("dbus-monitor", ["interface='com.canonical.Unity.LauncherEntry'"], {
      env: { ...process.env, ...session.environment },
    });
    let badges = "";
    monitor.stdout.on("data", (text) => (badges += text));
    await page.evaluate(() => {
      window.heard = [];
      window.Notification = class {
        static permission = "granted";
        onclick = () => {};
        constructor(title: string) {
          window.heard.push(title);
          window.clickNotification = () => this.onclick();
        }
      } as never;
    });
    await sendMessage(page, "say: one two three four five six seven eight nine ten");
    await page.getByRole("textbox", { name: /^Message / }).fill("A draft");
    pressClose();
    const notified = `new Promise((resolve) => {
    const look = () => (heard.length > 0 ? resolve(heard.length) : setTimeout(look, 100));
    look();
  })`;
    const waitForBadge = () => expect.poll(() => badges).toMatch(/int64 1\b/);
    expect(await evaluateAlone(notified, waitForBadge)).toBe(1);
    expect(windows()).toEqual([]);
    monitor.kill();
    await page.evaluate(() => window.clickNotification());
    await expect.poll(() => windows().length).toBe(1);
    expect(await page.getByRole("textbox", { name: /^Message / }).inputValue()).toBe("A draft");

    const [place] = windows();
    pressClose();
    await expect.poll(windows).toEqual([]);
    // For a notification of a document that has been reloaded, the browser opens the app in a new window.
    const browser = await page.context().browser()?.newBrowserCDPSession();
    await browser?.send("Target.createTarget", { url: page.url() });
    await expect.poll(windows).toEqual([place]);
  },
);

test.skipIf(!canRunSession)(
  "a folder dialog stays above the window, exists once, and shares nothing by itself",
  async () => {
    const title = "Choose a folder Orvane can work in";
    const activeWindow = () => session.run("xdotool", "getactivewindow", "getwindowname");
    const picked = page.evaluate(() =>
      Promise.all([window.vyr?.localComputer?.pickFolder(), window.vyr?.localComputer?.pickFolder()]),
    );
    const dialog = await app.dialog();
    await expect.poll(activeWindow).toBe(title);
    for (let time = 0; time < 3; time++) {
      session.run("wmctrl", "-a", "Orvane");
      await expect.poll(activeWindow).toBe(title);
      session.run("xdotool", "key", "Return");
    }
    await pressInDialog(dialog, "Cancel");
    expect(await picked).toEqual([null, null]);
  },
);

test.skipIf(!canRunSession)(
  "Ctrl+Alt+Space in another program opens the quick switcher, ready for typing",
  async () => {
    pressClose();
    await expect.poll(windows).toEqual([]);
    session.run("xdotool", "key", "ctrl+alt+space");
    await expect.poll(() => windows().length).toBe(1);
    const switcher = page.getByRole("dialog").getByRole("combobox");
    await switcher.waitFor();
    await page.getByText("Ctrl+Alt+Space").waitFor();
    await vi.waitFor(() => expect(session.run("xdotool", "getactivewindow", "getwindowname")).toBe("Orvane"));
    session.run("xdotool", "type", "garden");
    await expect.poll(() => switcher.inputValue()).toBe("garden");
    await page.keyboard.press("Escape");
  },
);

test.skipIf(!canRunSession)("Ctrl+Alt+Escape in another program stops the bots on this computer", async () => {
  const status = () => page.evaluate(() => window.vyr?.localComputer?.status());
  expect(await status()).toMatchObject({ paired: false, halted: false, stopShortcutRegistered: true });
  pressClose();
  await expect.poll(windows).toEqual([]);
  session.run("xdotool", "key", "ctrl+alt+Escape");
  await expect.poll(status).toMatchObject({ halted: true, stopConfirmed: true });
  clickIcon();
  await expect.poll(() => windows().length).toBe(1);
});

test.skipIf(!canRunSession)("Quit in the tray's menu ends the app, which remembers its hidden window", async () => {
  await page.evaluate(() => window.vyr?.windowControls?.toggleMaximize());
  await expect.poll(isMaximized).toBe(true);
  pressClose();
  await expect.poll(windows).toEqual([]);
  clickMenuItem(3);
  expect(await app.ended).toBe(0);
  expect(readFileSync(join(desktop.data, "window-state.json"), "utf8")).toContain('"maximized":true');
  await expect.poll(trayIcons).not.toContain("StatusNotifierItem");
});

test.skipIf(!canRunSession)(
  "without a bus that responds, closing quits; a chord in use gives way to the next; a high window fits the screen",
  async () => {
    vi.stubEnv("DISPLAY", session.environment.DISPLAY ?? process.env.DISPLAY);
    const display = await XDisplay.open();
    const release = display && (await grabHotKey(display, parseAccelerator("Control+Alt+Space"), () => {}));
    vi.unstubAllEnvs();
    expect(release).toBeDefined();
    const server = createServer();
    const address = join(desktop.home, "bus");
    await new Promise<void>((resolve) => server.listen(address, resolve));
    const silent = await openDesktop(undefined, undefined, {
      environment: { ...session.environment, DBUS_SESSION_BUS_ADDRESS: `unix:path=${address}` },
      stop() {},
    });
    mkdirSync(silent.data);
    const bounds = { x: 0, y: 0, width: 1100, height: 2000 }; // As on a screen that is no longer connected.
    writeFileSync(join(silent.data, "window-state.json"), JSON.stringify({ bounds }));
    const other = await silent.start();
    const otherPage = await other.page();
    await otherPage.getByLabel("Email").waitFor();
    const { top, height } = await otherPage.evaluate(() => ({ top: screenY, height: innerHeight }));
    expect(top).toBeGreaterThan(20); // The height of the title bar.
    expect(top + height).toBeLessThanOrEqual(await otherPage.evaluate(() => screen.availHeight));
    await expect.poll(other.output).toContain("quick switcher on Control+Shift+Space");
    pressClose();
    expect(await other.ended).toBe(0);
    await silent.stop();
    server.close();
  },
);
