import { join } from "node:path";
import type { CDPSession, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { signInWithCode } from "./app";
import { openComputerPanel, shellScreen, typeInShell } from "./computer-panel";
import { makeBotSay } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

let desktop: Desktop;
let app: DesktopApp;
let page: Page;
let tools: CDPSession;

beforeAll(async () => {
  if (!canShowWindows) return;
  desktop = await openDesktop();
  app = await desktop.start();
  page = await app.page();
  await page.getByLabel("Email").waitFor();
  tools = await page.context().newCDPSession(page);
});
afterAll(() => desktop?.stop());

/**
 * Finds a menu item in the accessibility tree, because the menu bar is in a closed shadow root that Playwright's
 * locators cannot access.
 */
async function findItem(name: string): Promise<number | undefined> {
  const { nodes } = await tools.send("Accessibility.getFullAXTree");
  return nodes.find((node) => node.role?.value === "menuitem" && String(node.name?.value).startsWith(name))
    ?.backendDOMNodeId;
}

async function clickItem(name: string): Promise<void> {
  await expect.poll(() => findItem(name)).toBeDefined();
  const { model } = await tools.send("DOM.getBoxModel", { backendNodeId: await findItem(name) });
  const [x = 0, y = 0] = model.border;
  await page.mouse.click(x + 5, y + 5);
}

async function chooseMenuItem(menu: string, item: string): Promise<void> {
  await page.keyboard.press("F10");
  await clickItem(menu);
  await clickItem(item);
}

const zoom = () => page.evaluate(() => Number(devicePixelRatio.toFixed(2)));

test.skipIf(!canShowWindows)(
  "the Edit menu acts on the field that had the focus, by mouse and by keyboard",
  async () => {
    const field = page.getByLabel("Email");
    await field.fill("one");
    // Wait for the result of each command: the shell simulates its key presses, which can take longer than the test's
    // next step.
    await chooseMenuItem("Edit", "Select All");
    await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe("one");
    await chooseMenuItem("Edit", "Copy");
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe("one");
    await page.keyboard.press("End");
    await chooseMenuItem("Edit", "Paste");
    await expect.poll(() => field.inputValue()).toBe("oneone");
    await chooseMenuItem("Edit", "Undo");
    await expect.poll(() => field.inputValue()).toBe("one");

    await page.keyboard.press("Alt");
    await expect.poll(() => findItem("Edit")).toBeDefined();
    await page.keyboard.press("e");
    await expect.poll(() => findItem("Paste")).toBeDefined();
    for (const key of ["p", "Enter"]) await page.keyboard.press(key);
    await expect.poll(() => field.inputValue()).toBe("oneone");
    await page.keyboard.press("F10");
    await expect.poll(() => findItem("File")).toBeDefined();
    await page.keyboard.press("Escape");
    await expect.poll(() => findItem("File")).toBeUndefined();
    expect(await field.evaluate((element) => element === document.activeElement)).toBe(true);
  },
);

test.skipIf(!canShowWindows)("in a contrast theme, the menu shows which item has the focus", async () => {
  await page.emulateMedia({ forcedColors: "active" });
  await page.keyboard.press("F10");
  await expect.poll(() => findItem("File")).toBeDefined();
  await page.keyboard.press("ArrowDown");
  await expect.poll(() => findItem("Quit")).toBeDefined();
  const takePicture = () => page.screenshot({ clip: { x: 0, y: 0, width: 240, height: 110 } });
  const onFirstItem = await takePicture();
  expect(await takePicture()).toEqual(onFirstItem);
  await page.keyboard.press("ArrowDown");
  expect((await takePicture()).equals(onFirstItem)).toBe(false);
  for (const key of ["Escape", "Escape"]) await page.keyboard.press(key);
  await page.emulateMedia({ forcedColors: null });
});

test.skipIf(!canShowWindows)("the zoom's items and keys share their steps, which end at 1.3 times", async () => {
  for (let press = 0; press < 4; press++) await page.keyboard.press("Control+=");
  await expect.poll(zoom).toBe(1.3);
  await chooseMenuItem("View", "Zoom Out");
  await expect.poll(zoom).toBe(1.2);
  await page.keyboard.press("Control+0");
  await expect.poll(zoom).toBe(1);
});

test.skipIf(!canShowWindows)("a window that grows past 1900 pixels is zoomed in at once", async () => {
  const { windowId, bounds } = await tools.send("Browser.getWindowForTarget");
  const resize = (width = 0) => tools.send("Browser.setWindowBounds", { windowId, bounds: { width } });
  await resize(1950);
  await expect.poll(zoom).toBe(1.12);
  await page.keyboard.press("Control+=");
  await expect.poll(zoom).toBe(1.23);
  await page.keyboard.press("Control+0");
  await resize(bounds.width);
  await expect.poll(zoom).toBe(1);
});

test.skipIf(!canShowWindows)("the View, Window and Help items change the window and open what they name", async () => {
  await page.evaluate(() => {
    window.heard = ["before the reload"];
  });
  await chooseMenuItem("View", "Reload");
  await page.waitForFunction(() => window.heard === undefined);
  await page.getByLabel("Email").waitFor();

  const { windowId } = await tools.send("Browser.getWindowForTarget");
  const windowState = async () => (await tools.send("Browser.getWindowBounds", { windowId })).bounds.windowState;
  await chooseMenuItem("View", "Full Screen");
  await expect.poll(windowState).toBe("fullscreen");
  await chooseMenuItem("View", "Full Screen");
  await expect.poll(windowState).toBe("normal");

  await chooseMenuItem("Help", "Orvane");
  await expect.poll(desktop.openedAddresses).toMatch(/^http:\/\/127\.0\.0\.1:\d+$/m);
  await chooseMenuItem("Help", "Third-party notices");
  await expect.poll(desktop.openedAddresses).toContain(join("dist", "third-party"));
});

test.skipIf(!canShowWindows)("a terminal and a bot's browser get the menus' keys; Close then quits", async () => {
  await signInWithCode(page, "alex@orvane.local", /mail: (\S+)\)/.exec(app.output())?.[1] ?? "");
  await makeBotSay(page, "Ready");
  await openComputerPanel(page, "Terminal");
  await typeInShell(page, "stty -icanon -iexten -ixon; echo ready$?; cat -v");
  await expect.poll(() => shellScreen(page).textContent()).toContain("ready0");
  const pressMenuKeys = async () => {
    for (const key of ["Control+w", "Control+q", "Control+r"]) await page.keyboard.press(key);
  };
  await pressMenuKeys();
  await expect.poll(() => shellScreen(page).textContent()).toMatch(/\^W.*\^Q.*\^R/);

  await page.goto(new URL("/gallery?screen=live-browser", page.url()).href);
  await page.getByRole("button", { name: "Take control", exact: true }).click();
  await page.locator("img[tabindex='0']").focus();
  await pressMenuKeys();
  const pressedKeys = () =>
    page.evaluate(() => window.liveBrowserServer?.inputs.map(({ key, eventType }) => `${eventType} ${key}`));
  await expect.poll(pressedKeys).toEqual(expect.arrayContaining(["keyDown w", "keyDown q", "keyDown r"]));

  await chooseMenuItem("File", "Close");
  expect(await app.ended).toBe(0);
});
