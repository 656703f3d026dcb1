import jsQR from "jsqr";
import type { Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function openPairing(width: number): Promise<Page> {
  const context = await app.browser.newContext({
    viewport: { width, height: 900 },
    deviceScaleFactor: 2,
    reducedMotion: "reduce",
  });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await page.goto(`${app.address}/gallery?screen=device-pairing`);
  await page.locator("button:enabled", { hasText: "Set up another device" }).waitFor();
  return page;
}

/** Reads the displayed QR code, as a camera would. */
async function scanCode(page: Page): Promise<URLSearchParams> {
  const code = page.getByRole("img", { name: "Device pairing QR code" });
  // The image loads after its element has been added.
  await expect.poll(() => code.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  const { data, width, height } = PNG.sync.read(await code.locator("..").screenshot());
  const link = new URL(jsQR(new Uint8ClampedArray(data), width, height)?.data ?? "missing:");
  expect(link.href).toMatch(/^orvanebot:\/\/pair\?/);
  return link.searchParams;
}

const openToken = (page: Page) => page.evaluate(() => window.scriptedShell?.companion.openPairing?.token);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

test("a device pairs over secure access, by keyboard alone", async () => {
  const page = await openPairing(390);
  const { keyboard } = page;
  await button(page, "Set up another device").focus();
  await keyboard.press("Enter");
  await page.locator("input[type=email]:focus").waitFor();
  await expectAccessible(page);
  await keyboard.press("Enter");
  await page.locator("input[autocomplete=one-time-code]:focus").waitFor();
  await button(page, "Use another email").press("Enter");
  await page.locator("input[type=email]:focus").waitFor();
  await keyboard.press("Enter");
  await page.locator("input[autocomplete=one-time-code]:focus").waitFor();
  await keyboard.type("1234-5678");
  await keyboard.press("Enter");
  await page.getByRole("alert").getByText("That code is not valid.").waitFor();
  await page.locator("input[autocomplete=one-time-code]:focus").waitFor();
  await page.keyboard.press("ControlOrMeta+a");
  await keyboard.type(await page.locator("output .fact").innerText());
  await keyboard.press("Enter");

  const link = await scanCode(page);
  expect(link.get("token")).toBe(await openToken(page));
  expect(link.get("address")).toBe("maras-laptop.remote.example:443");
  expect(link.toString()).not.toContain("192.168");

  // The step has taken the focus, so Tab moves it to the first control.
  await keyboard.press("Tab");
  await keyboard.press("Enter");
  await page.getByText("Manual code").waitFor();
  await expectAccessible(page);
  const code = link.get("code") ?? "";
  await page.getByText(code, { exact: true }).waitFor();
  await button(page, "Reveal").press("Enter");
  await page.getByText("maras-laptop.remote.example:443", { exact: true }).waitFor();

  await page.evaluate(() => window.scriptedShell?.companion.pairDevice("Phone"));
  await button(page, "Start using Orvane").press("Enter");
  await button(page, "Set up another device").waitFor();
});

test("Wi-Fi and Tailscale codes hold their own addresses", async () => {
  const page = await openPairing(1100);
  await button(page, "Turn Tailscale on").click();
  await button(page, "Set up another device").click();
  await button(page, "Pair on this Wi-Fi instead").click();
  expect((await scanCode(page)).get("address")).toBe("192.168.1.24:8810");
  await page.emulateMedia({ forcedColors: "active", colorScheme: "dark" }); // must not darken the code's margin
  expect((await scanCode(page)).get("address")).toBe("192.168.1.24:8810");
  await button(page, "Cancel").click();
  await expect.poll(() => openToken(page)).toBeUndefined();

  await button(page, "Set up another device").click();
  await button(page, "Pair over Tailscale").click();
  const link = await scanCode(page);
  expect(link.get("address")).toBe("maras-laptop.tail4f2c.ts.net:8810");
  expect(link.get("hosts")).toBe("maras-laptop.tail4f2c.ts.net");
  const endpoints = Buffer.from(link.get("endpoints") ?? "", "base64url").toString();
  expect(endpoints).not.toContain("192.168");

  await button(page, "Expire the code").click();
  await button(page, "Create a new code").click();
  await expect.poll(async () => (await scanCode(page)).get("token")).not.toBe(link.get("token"));
});
