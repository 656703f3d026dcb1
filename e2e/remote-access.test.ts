import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function openScreen(name: string, width: number): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width, height: 900 }, reducedMotion: "reduce" });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await page.goto(`${app.address}/gallery?screen=${name}`);
  return page;
}

const button = (page: Page | Locator, name: string) => page.getByRole("button", { name, exact: true });

const callsTo = (page: Page, channel: string) =>
  page.evaluate((name) => window.scriptedShell?.calls.counts.get(name) ?? 0, channel);

test("a paired device is managed, and the addresses stay hidden until asked for", async () => {
  const page = await openScreen("remote-access", 1100);
  const section = page.getByRole("main");
  await button(section, "Turn on device access & check").click();
  await button(section, "Check again").waitFor();
  await button(page, "Turn Tailscale on").click();
  await button(section, "Check again").click();
  await button(section, "Pair over Tailscale").click();
  await section.getByRole("img", { name: "Device pairing QR code" }).waitFor();
  await button(page, "Pair a device").click();
  await section.getByText("1 device paired", { exact: true }).waitFor();

  const view = section.getByRole("switch", { name: "Computer view access for Mara’s phone" });
  await view.press("Space");
  await section.getByRole("switch", { name: "Computer view access for Mara’s phone", checked: true }).waitFor();

  await section.getByText("Advanced & troubleshooting").click();
  const address = section.getByText("192.168.1.24:8810", { exact: true });
  expect(await address.count()).toBe(0);
  await button(section.getByText("Wi-Fi", { exact: true }).locator("../.."), "Reveal").click();
  await address.waitFor();
  await expectAccessible(page);

  await button(section, "Remove Mara’s phone").click();
  await section.getByText("No devices are paired yet.").waitFor();
  await section.getByRole("switch", { name: "Remote access", exact: true }).click();
  await section.getByText("Remote access off", { exact: true }).waitFor();
});

test("a server code pairs a device with the chosen scope, which can be signed out", async () => {
  const page = await openScreen("remote-access", 390);
  const section = page.getByRole("main");
  const sessions = section.getByRole("listitem").filter({ hasText: " · seen " });
  await sessions.filter({ hasText: "this browser" }).waitFor();
  expect(await button(sessions.filter({ hasText: "this browser" }), "Sign out").count()).toBe(0);

  await section.getByRole("radio", { name: "Chat and approvals only" }).check();
  await button(section, "Create pairing code").click();
  await section.getByText("Expires in 5 min").waitFor();
  const link = section.getByText(/^https:\/\/bots\.example\.com\/pair#code=(\w{4}-){2}\w{4}$/);
  const firstLink = await link.textContent();
  await button(page, "Use the server code").click();
  await button(sessions.filter({ hasText: "Firefox on Linux" }), "Sign out").click();
  const phone = sessions.filter({ hasText: "Safari on iPhone · Chat and approvals only" });
  await phone.waitFor();
  await sessions.filter({ hasText: "Firefox on Linux" }).waitFor({ state: "detached" });

  await page.evaluate(() => window.galleryServer?.setFaults({ refuse: "writes" }));
  await button(phone, "Sign out").click();
  await section.getByText("Could not talk to the server: The scripted server refused this request.").waitFor();
  await phone.waitFor();

  await page.clock.install();
  await page.evaluate(() => window.galleryServer?.setFaults({}));
  await button(section, "Create pairing code").click();
  await expect.poll(() => link.textContent()).not.toBe(firstLink);
  await page.clock.runFor("05:15");
  await section.getByText("That code expired. Create a new one.").waitFor();

  await button(page, "Chat-only session").click();
  await section.getByText("This device is connected with chat and approvals only").waitFor();
  expect(await button(section, "Create pairing code").count()).toBe(0);
});

test("this app becomes a client of another computer, and returns", async () => {
  const page = await openScreen("remote-access", 390);
  const section = page.getByRole("main");
  const link = section.getByLabel("Server pairing link");
  await link.fill("https://bots.example.com/pair?code=ABCD-EFGH-JKLM");
  await link.press("Enter");
  await section.getByRole("alert").getByText("The code belongs after #").waitFor();
  expect(await callsTo(page, "environments:add-from-link")).toBe(0);

  await section.getByRole("radio", { name: "Zoravar companion" }).click();
  expect(await section.getByRole("alert").count()).toBe(0);
  await section.getByLabel("Companion address").fill("studio.tail4f2c.ts.net");
  const code = section.getByLabel("Six-digit companion code");
  await code.pressSequentially("12a345");
  expect(await button(section, "Pair and switch to client mode").isDisabled()).toBe(true);
  await code.pressSequentially("67");
  expect(await code.inputValue()).toBe("123456");
  await code.press("Enter");
  await section.getByText("Connected to Studio PC").waitFor();
  await button(section, "Disconnect and use this computer").click();
  await link.waitFor();
});

test("a workspace is added, uses parts of this computer, and is forgotten", async () => {
  const page = await openScreen("connected-workspaces", 1100);
  const section = page.getByRole("main");
  const address = section.getByLabel("Workspace address or pairing link");
  await address.fill("http://bots.example.com");
  await address.press("Enter");
  await section.getByRole("alert").getByText("Enter the HTTPS address of your workspace.").waitFor();
  await address.fill("https://bots.example.com");
  await section.getByLabel("Name (optional)").fill("Household");
  await address.press("Enter");
  await button(section, "Computer access for Household").press("Enter");

  const share = button(section, "Share selected access");
  await section.getByText("No folders shared").waitFor();
  expect(await share.isDisabled()).toBe(true);
  await button(section, "Choose folder").click();
  await section.getByRole("checkbox", { name: "Allow edits" }).check();
  // Loading the grant again must not change the user's choices.
  const reads = await callsTo(page, "sharing:state");
  await expect.poll(() => callsTo(page, "sharing:state")).toBeGreaterThan(reads + 1);
  expect(await section.getByRole("checkbox", { name: "Allow edits" }).isChecked()).toBe(true);
  await expectAccessible(page);
  await share.click();
  await section.getByText("Waiting for the workspace to connect").waitFor();
  await button(page, "Workspace connects").click();
  await section.getByText("Sharing while this desktop is open").waitFor();
  await button(section, "Stop sharing").click();
  await section.getByText("Not shared").waitFor();
  await button(section, "Close computer access").press("Enter");
  await section.getByText("Not shared").waitFor({ state: "detached" });
  await button(page, "Open its settings from the shell").click();
  await section.getByText("Not shared").waitFor();

  await button(section, "Switch to Household").click();
  await button(section, "Forget Household").click();
  await button(section, "Forget Household").waitFor({ state: "detached" });
});
