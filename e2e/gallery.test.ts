import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { SCREENS } from "../src/gallery/screen-list";
import type { Faults } from "../src/gallery/server/scripted-server";
import { SKINS } from "../src/lib/skins/skins";
import { fakeBot } from "../src/store/fake-records";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { restingBox } from "./resting-box";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.open("/gallery");
});
afterAll(() => app?.stop());

const button = (name: string) => page.locator(`button:text-is("${name}")`).last();
const scroller = () => page.locator("div:has(> main)");

const botRow = (screen: Page, name: string) => screen.locator("[data-sidebar-bot-row]", { hasText: name });
const savedName = (screen: Page) => screen.evaluate(() => window.galleryServer?.state.bots[0]?.name);
const setFaults = (screen: Page, faults: Faults) =>
  screen.evaluate((faults) => window.galleryServer?.setFaults(faults), faults);

async function openScreen(query: string, prepare?: (screen: Page) => Promise<void>): Promise<Page> {
  const context = await app.browser.newContext(); // A fake clock affects all pages of a context.
  onTestFinished(() => context.close());
  const screen = await context.newPage();
  await prepare?.(screen);
  await screen.goto(`${app.address}/gallery?${query}`);
  return screen;
}

const reduceMotion = (screen: Page) => screen.emulateMedia({ reducedMotion: "reduce" });

async function renameBot(screen: Page, from: string, to: string): Promise<void> {
  await botRow(screen, from).getByText(from, { exact: true }).dblclick();
  await screen.locator("input:focus").fill(to);
  await screen.keyboard.press("Enter");
}

test("the shared components are accessible, and the index links to every screen", async () => {
  const links = page.getByRole("navigation", { name: "Screens" }).getByRole("link");
  await links.first().waitFor();
  await expectAccessible(page);
  expect(await links.allTextContents()).toEqual(SCREENS.map(({ title }) => title));
});

test.each(SCREENS)("the screen $title is accessible", async ({ name }) => {
  const screen = await openScreen(`screen=${name}`, reduceMotion); // Prevents changes during the check.
  await screen.getByText("Requests go to a scripted server").waitFor();
  await screen.waitForFunction(() => window.galleryServer?.requests.includes("GET /api/config"));
  await expectAccessible(screen);
});

test("the reel plays scene after scene and stops at the end of the last one", async () => {
  const screen = await openScreen("screen=reel", (screen) => screen.clock.install());
  const scene = (name: string) => screen.getByRole("img", { name });
  const dot = (name: string) => screen.getByRole("tab", { name });
  await dot("Every chat is a real agent").waitFor();
  await screen.clock.pauseAt(Date.now() + 60_000);

  await dot("Run it from the terminal too").press("Enter");
  await scene("Run it from the terminal too").waitFor();
  await dot("Every chat is a real agent").press("Enter");
  const lengths = [
    ["Every chat is a real agent", 5400],
    ["They have hands", 6400],
    ["Connected apps", 5200],
    ["Set it and forget it", 6200],
    ["Put bots in a room", 6000],
  ] as const;
  for (const [name, length] of lengths) {
    await scene(name).waitFor();
    await screen.clock.runFor(length - 1);
    expect(await scene(name).isVisible()).toBe(true);
    await screen.clock.runFor(1);
  }
  await scene("Run it from the terminal too").waitFor();
  await screen.clock.runFor(60_000);
  expect(await dot("Run it from the terminal too").getAttribute("aria-selected")).toBe("true");
  await screen.getByRole("button", { name: "Continue" }).waitFor();
});

test("with reduced motion, the reel waits for the user", async () => {
  const screen = await openScreen("screen=reel", async (screen) => {
    await reduceMotion(screen);
    await screen.clock.install();
  });
  const scene = screen.getByRole("img");
  await scene.getByText("Want me to fix that?").waitFor();
  await screen.clock.runFor(60_000);
  await screen.getByRole("button", { name: "Next" }).focus();
  const results = [
    scene.getByText("Booked. 3:00 pm, confirmation #4821."),
    scene.locator('[src="/app-icon.svg"]'), // The logo from the catalogue.
    scene.getByText("Webhook task"),
    scene.getByText("Full table in the folder."),
  ];
  for (const result of results) {
    await screen.keyboard.press("Enter");
    await result.waitFor();
  }
  await screen.keyboard.press("Enter");
  await screen.getByRole("button", { name: "Continue" }).and(screen.locator(":focus")).waitFor();
});

test("an unknown screen name shows the index", async () => {
  const screen = await openScreen("screen=missing");
  await screen.getByText("no screen named “missing”").waitFor();
  await screen.getByRole("link", { name: "Sidebar" }).click();
  await botRow(screen, "Ledger").waitFor();
});

test("the scripted server saves a change, and a refused change is reported and rolled back", async () => {
  const screen = await openScreen("screen=sidebar");
  await renameBot(screen, "Ledger", "Abacus");
  await expect.poll(() => savedName(screen)).toBe("Abacus");
  await botRow(screen, "Abacus").and(screen.locator(":focus")).waitFor();

  await screen.getByLabel("Refuse").selectOption("writes");
  await botRow(screen, "Abacus").press("Tab");
  await screen.keyboard.press("Enter");
  await screen.locator("input:focus").waitFor();
  await screen.keyboard.type("Tally");
  await screen.keyboard.press("Enter");
  await screen.getByText("The scripted server refused this request.").waitFor();
  await botRow(screen, "Abacus").waitFor();
  expect(await savedName(screen)).toBe("Abacus");

  await setFaults(screen, { refuse: "all", status: 409, only: "/api/config" });
  expect(await screen.getByLabel("Refuse").inputValue()).toBe("all");
  const statusOf = (path: string) => screen.evaluate(async (path) => (await fetch(path)).status, path);
  expect(await Promise.all(["/api/config", "/api/bots", "/api/unknown"].map(statusOf))).toEqual([409, 200, 404]);
});

test("a screen seeds and controls its server, and stays busy while a response is delayed", async () => {
  const screen = await openScreen("screen=no-engines");
  await screen.getByRole("heading", { name: "Sample engine" }).waitFor();
  await screen.getByLabel("Delay").selectOption("3000");
  await screen.getByRole("button", { name: "Install the engine" }).click();
  const start = performance.now();
  const busy = screen.getByRole("button", { name: "Checking" }).waitFor();
  await screen.getByRole("button", { name: "Check again" }).click();
  await busy;
  await screen.getByText("An engine is ready").waitFor();
  expect(performance.now() - start).toBeGreaterThan(2900);
});

test("with api=PREFIX, requests and the event stream go over the network", async () => {
  const bot = fakeBot("remote", { name: "Remote" });
  const received: string[] = [];
  const server = createServer(async (request, response) => {
    received.push(`${request.method} ${request.url} ${await text(request)}`.trim());
    for (const name of ["origin", "methods", "headers"]) response.setHeader(`access-control-allow-${name}`, "*");
    if (request.method === "OPTIONS") return response.end();
    if (request.url?.startsWith("/stage/api/bots")) return response.end(JSON.stringify({ bots: [bot], bot }));
    response.writeHead(404).end();
  });
  onTestFinished(() => void server.close());
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;

  const screen = await openScreen(`screen=sidebar&api=http://127.0.0.1:${port}/stage`);
  await renameBot(screen, "Remote", "Faraway");
  await expect.poll(() => received).toContain('PATCH /stage/api/bots/remote {"name":"Faraway"}');
  await expect
    .poll(() => received)
    .toEqual(expect.arrayContaining(["GET /stage/api/instances", "GET /stage/api/config", "GET /stage/api/events"]));
  expect(await screen.getByLabel("Refuse").count()).toBe(0);
});

test("the app loads none of the gallery's code", async () => {
  const loadsGalleryCode = async (path: string, readyText: string) => {
    const tab = await app.context.newPage();
    const urls: string[] = [];
    tab.on("request", (request) => urls.push(request.url()));
    await tab.goto(app.address + path);
    await tab.getByText(readyText).waitFor();
    await tab.close();
    const scripts = urls.filter((url) => url.endsWith(".js")).map(async (url) => (await fetch(url)).text());
    const code = (await Promise.all(scripts)).join();
    return /scripted server|Component gallery|install-sample-engine/.test(code);
  };
  expect(await loadsGalleryCode("/gallery", "Component gallery")).toBe(true);
  expect(await loadsGalleryCode("/", "Send code")).toBe(false);
});

test("keyboard focus moves through a dialog, its menu and a confirmation, and returns to the opener", async () => {
  await button("Dialog").press("Enter");
  await button("PopoverMenu").focus();
  const steps = [
    ["Enter", "ModalShell"],
    ["Tab", "Cancel"], // Tab closes the menu and focuses the next control after its button.
    ["Shift+Tab", "PopoverMenu"],
    ["Enter", "ModalShell"],
    ["Enter", "Cancel"],
    ["Shift+Tab", "Archive room"],
    ["Tab", "Cancel"],
    ["Escape", "PopoverMenu"],
    ["Escape", "Dialog"],
  ] as const;
  for (const [key, focused] of steps) {
    await page.keyboard.press(key);
    await expect.poll(() => page.locator(":focus").textContent()).toBe(focused);
  }
});

test("the options of a drop-down list are readable in every skin", async () => {
  const contrasts = await page.evaluate((skins) => {
    const select = document.createElement("select");
    select.append(new Option("Option"));
    document.body.append(select);
    const root = document.documentElement;
    const ownSkin = root.dataset.skin;
    const found = skins.map(({ id }) => {
      root.dataset.skin = id;
      const { color, backgroundColor } = getComputedStyle(select.options[0] ?? select);
      const [text = 0, list = 0] = [color, backgroundColor].map(luminance);
      return (Math.max(text, list) + 0.05) / (Math.min(text, list) + 0.05);
    });
    root.dataset.skin = ownSkin;
    select.remove();
    return found;

    /** Returns the luminance of a colour. An unset background counts as white, the browser's default. */
    function luminance(color: string): number {
      const [red = 0, green = 0, blue = 0, alpha = 1] = color.match(/[\d.]+/g)?.map(Number) ?? [];
      const parts = alpha === 0 ? [255, 255, 255] : [red, green, blue];
      const [r = 0, g = 0, b = 0] = parts.map((part) => (part / 255) ** 2.2);
      return 0.2126 * r + 0.7152 * g + 0.0722 * b;
    }
  }, SKINS);
  expect(Math.min(...contrasts)).toBeGreaterThan(7);
});

test("in a contrast theme, every control and overlay has an edge, and the message box only its own", async () => {
  const theme = { forcedColors: "active", colorScheme: "dark", reducedMotion: "reduce" } as const;
  const screen = await openScreen("", (screen) => screen.emulateMedia(theme));
  const button = (name: string) => screen.locator(`button:text-is("${name}")`).last();
  for (const isOn of ["true", "false"]) {
    expect(await hasUpperEdge(screen.locator(`[role=switch][aria-checked=${isOn}]`).first())).toBe(true);
  }
  expect(await hasUpperEdge(button("Dialog"))).toBe(true);
  await button("Dialog").click();
  expect(await hasUpperEdge(screen.getByRole("dialog"))).toBe(true);
  await button("PopoverMenu").click();
  expect(await hasUpperEdge(screen.getByRole("menu").last())).toBe(true);

  await screen.goto(`${app.address}/gallery?screen=this-pc`);
  const field = screen.getByRole("textbox", { name: /^Message / });
  expect(await hasUpperEdge(field)).toBe(false);
  expect(await hasUpperEdge(screen.locator(".shadow-sm").filter({ has: field }))).toBe(true);
});

test("in a dark contrast theme, icons and generated texts stay readable with a light skin", async () => {
  const screen = await openScreen("", (screen) => screen.emulateMedia({ forcedColors: "active", colorScheme: "dark" }));
  await screen.evaluate(() => document.documentElement.setAttribute("data-skin", "atelier"));
  const unreadable = await screen.locator("#root").evaluate((root) => {
    const brightness = (color: string) => Math.max(...(color.match(/[\d.]+/g) ?? []).slice(0, 3).map(Number));
    const icons = [...root.querySelectorAll(".lucide:not(.bg-accent *)")].filter(
      (icon) => brightness(getComputedStyle(icon).color) < 120,
    );
    const badges = [...root.querySelectorAll("[data-others], [data-initials]")].filter((badge) => {
      const { backgroundColor, forcedColorAdjust } = getComputedStyle(badge);
      return forcedColorAdjust === "none" && brightness(backgroundColor) > 120;
    });
    return [...icons, ...badges].map(({ outerHTML }) => outerHTML);
  });
  expect(unreadable).toEqual([]);
});

/** Whether the upper edge of an element is visible. Checks whether the colour changes at the middle of that edge. */
async function hasUpperEdge(element: Locator): Promise<boolean> {
  await element.scrollIntoViewIfNeeded();
  const { x, y, width } = await restingBox(element);
  const clip = { x: Math.round(x + width / 2), y: Math.round(y) - 3, width: 1, height: 6 };
  const picture = (await element.page().screenshot({ clip })).toString("base64");
  return element.page().evaluate(async (data) => {
    const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${data}`)).blob());
    const context = new OffscreenCanvas(image.width, image.height).getContext("2d");
    context?.drawImage(image, 0, 0);
    const { buffer } = context?.getImageData(0, 0, image.width, image.height).data ?? new Uint8ClampedArray();
    return new Set(new Uint32Array(buffer)).size > 1;
  }, picture);
}

test("a tooltip stays anchored to its control while the page scrolls", async () => {
  await button("Tooltip").press("Shift+Tab");
  await page.keyboard.press("Tab");
  const tooltip = page.locator("[role=tooltip]");
  await tooltip.waitFor();
  await scroller().evaluate((element) => element.scrollBy(0, 200));
  const distance = async () => {
    const [control, tip] = [await button("Tooltip").boundingBox(), await tooltip.boundingBox()];
    return control && tip ? Math.abs(tip.y - control.y) : Number.NaN;
  };
  await expect.poll(distance).toBeLessThan(50);
});

test("no component overflows a phone screen, even in German", async () => {
  await page.setViewportSize({ width: 390, height: 780 });
  await page.locator(".phone-shell > main").waitFor();
  await page.locator("select[aria-label=Language]").selectOption("de");
  await button("Speichern").waitFor();
  expect(await scroller().evaluate((element) => element.scrollWidth - element.clientWidth)).toBe(0);
});
