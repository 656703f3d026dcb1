import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { Faults } from "../src/gallery/server/scripted-server";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function openScreen(name: string, width = 1100, prepare?: (page: Page) => Promise<void>): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width, height: 900 }, reducedMotion: "reduce" });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await prepare?.(page);
  await page.goto(`${app.address}/gallery?screen=${name}`);
  return page;
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();

const setFaults = (page: Page, faults: Faults) =>
  page.evaluate((faults) => window.galleryServer?.setFaults(faults), faults);

const requestsTo = (page: Page, line: string) =>
  page.evaluate((line) => window.galleryServer?.requests.filter((request) => request === line).length, line);

test("a backup is exported and validated, and brings back this browser's drafts after the restart", async () => {
  const page = await openScreen("backups", 390);
  const drafts = (text: string) => page.evaluate((text) => localStorage.setItem("vym-drafts", text), text);
  await page.getByText("Checking backup availability…").waitFor({ state: "detached" });
  await drafts('{"kept":"Buy milk"}');

  await page.getByLabel("Backup password", { exact: true }).fill("eleven char");
  await page.getByLabel("Confirm backup password").fill("eleven char");
  expect(await button(page, "Export full backup").isDisabled()).toBe(true);
  await page.getByLabel("Backup password", { exact: true }).fill("a long password");
  expect(await button(page, "Export full backup").isDisabled()).toBe(true);
  await page.getByLabel("Confirm backup password").fill("a long password");
  const download = page.waitForEvent("download");
  await page.keyboard.press("Enter");
  const path = await (await download).path();
  await page.getByRole("link", { name: /^Download workspace-.*\.vymbackup$/ }).waitFor();
  await drafts('{"newer":"Buy bread"}');

  await page.getByLabel("Backup file").setInputFiles(path);
  const password = page.getByLabel("Password for this backup");
  await password.fill("another password");
  await password.press("Enter");
  await page.getByRole("alert").getByText("The password is wrong").waitFor();
  await password.and(page.locator(":focus")).fill("a long password");
  await page.keyboard.press("Enter");
  await page.getByRole("region", { name: "Validated backup" }).waitFor();
  expect(await requestsTo(page, "POST /api/workspace-backup/upload")).toBe(1);
  await expectAccessible(page);

  const confirmation = page.getByLabel("Type REPLACE to confirm").and(page.locator(":focus"));
  await confirmation.fill("replace");
  expect(await button(page, "Replace workspace").isDisabled()).toBe(true);
  await confirmation.fill("REPLACE");
  await confirmation.press("Enter");
  await page.getByText("The backup is ready to restore.").waitFor();

  await page.reload();
  await page.waitForFunction(() => localStorage.getItem("vym-drafts") === '{"kept":"Buy milk"}');
  await page.getByLabel("Backup file").waitFor();
  expect(await page.evaluate(() => localStorage.getItem("vym-pending-workspace-restore"))).toBeNull();
});

test("a backup that the server has forgotten is sent again", async () => {
  const page = await openScreen("backups");
  await page.getByLabel("Backup file").setInputFiles({ name: "a.vymbackup", mimeType: "", buffer: Buffer.from("x") });
  await page.getByLabel("Password for this backup").fill("wrong");
  await button(page, "Validate backup").click();
  await page.getByRole("alert").getByText("not a backup").waitFor();
  await button(page, "Forget uploads").click();
  await button(page, "Validate backup").click();
  await page.getByRole("alert").getByText("no longer has this backup").waitFor();
  await button(page, "Validate backup").click();
  await page.getByRole("alert").getByText("not a backup").waitFor();
  expect(await requestsTo(page, "POST /api/workspace-backup/upload")).toBe(2);
});

test("a company backup shows its phases, can be cancelled, and joins the list once it is complete", async () => {
  const page = await openScreen("company-backups", 1100, (page) => page.clock.install());
  const restoreButtons = page.getByRole("button", { name: "Restore this backup" });
  await restoreButtons.nth(1).waitFor();
  await page.clock.pauseAt(Date.now() + 3_600_000);
  await button(page, "Back up this workspace").press("Enter");
  const dialog = page.getByRole("dialog", { name: "Back up this workspace" });
  await dialog.getByRole("button", { name: "Cancel" }).and(page.locator(":focus")).waitFor();

  await dialog.getByRole("button", { name: "Back up this workspace" }).press("Enter");
  await dialog.getByText("Creating encrypted backup…").waitFor();
  await page.clock.runFor(700);
  await dialog.getByText("Checking encrypted backup…").waitFor();
  await page.clock.runFor(700);
  await dialog.getByText("Uploading encrypted backup…").waitFor();
  await dialog.getByText("9.2 MiB of 46 MiB").waitFor();
  await page.keyboard.press("Escape"); // Escape is ignored during the transfer.
  await dialog.getByRole("button", { name: "Cancel transfer" }).press("Enter");
  await page.clock.runFor(700);
  await dialog.getByRole("alert").getByText("This backup operation could not complete.").waitFor();
  expect(await restoreButtons.count()).toBe(2);

  await page.clock.resume();
  await dialog.getByRole("button", { name: "Back up this workspace" }).press("Enter");
  await dialog.waitFor({ state: "detached" });
  await restoreButtons.nth(2).waitFor();
});

test("the daily backup needs its tick, deleting and restoring need their words, and another account starts afresh", async () => {
  const page = await openScreen("company-backups", 390);
  const daily = page.getByRole("switch", { name: "Daily backups" });
  await daily.press("Space");
  const schedule = page.getByRole("dialog", { name: "Enable daily backups" });
  const enable = schedule.getByRole("button", { name: "Enable daily backups" });
  expect(await enable.isDisabled()).toBe(true);
  await schedule.getByRole("checkbox").press("Space");
  await expectAccessible(page);
  await enable.press("Enter");
  await page.getByText("On — waiting for the next backup.").waitFor();
  await daily.and(page.locator(":focus")).waitFor();
  await daily.press("Space");
  await page.getByText("Off — no scheduled uploads.").waitFor();

  await page.getByRole("button", { name: "Delete cloud backup" }).first().press("Enter");
  const deletion = page.getByRole("dialog", { name: "Delete cloud backup" });
  await deletion.getByLabel("Type DELETE to confirm").fill("delete");
  expect(await deletion.getByRole("button", { name: "Delete cloud backup" }).isDisabled()).toBe(true);
  await deletion.getByLabel("Type DELETE to confirm").fill("DELETE");
  await page.keyboard.press("Enter");
  await deletion.waitFor({ state: "detached" });
  const restore = page.getByRole("button", { name: "Restore this backup" });
  await expect.poll(() => restore.count()).toBe(1);

  await restore.press("Enter");
  const restoring = page.getByRole("dialog", { name: "Restore this backup" });
  await restoring.getByLabel("Password for this backup").fill("a long password");
  await page.keyboard.press("Enter");
  await restoring.getByLabel("Type REPLACE to confirm").fill("REPLACE");
  await page.keyboard.press("Enter");
  await page.locator(":focus", { hasText: "The backup is ready to restore." }).waitFor();
  expect(await page.evaluate(() => localStorage.getItem("vym-pending-workspace-restore"))).toMatch(/^[\w-]{36}$/);
  expect(await restore.count()).toBe(0);

  await page.reload();
  await page.getByRole("button", { name: "Delete cloud backup" }).first().press("Enter");
  await deletion.waitFor();
  // This button is behind the dialog.
  await button(page, "Switch account").evaluate((element: HTMLElement) => element.click());
  await page.getByText("Acme · noor@example.com").waitFor();
  expect(await deletion.count()).toBe(0);
});

test("a spend limit and prices are checked, saved once, and kept as typed when the server refuses them", async () => {
  const page = await openScreen("budget", 390);
  const limit = page.getByLabel("Limit per month (USD)");
  await page.getByText("$41.20 of $50.00 (82%)").waitFor();
  await limit.fill("-5");
  await limit.press("Enter");
  await page.getByText("Enter a limit of 0 or more").waitFor();
  expect(await requestsTo(page, "PUT /api/config")).toBe(0);

  await setFaults(page, { refuse: "writes" });
  await limit.fill("40");
  await limit.press("Enter");
  await page.getByText("The scripted server refused this request.").waitFor();
  expect(await limit.inputValue()).toBe("40");
  await setFaults(page, {});
  await limit.and(page.locator(":focus")).press("Enter");
  await page.getByText("Limit reached: new turns are refused").waitFor();
  await page.getByText("$41.20 of $40.00 (103%)").waitFor();

  await button(page, "Add model").press("Enter");
  await page.locator("input:focus").fill("__proto__");
  const row = page.getByRole("group", { name: "__proto__" });
  await row.getByLabel("Output / 1M").fill("-1");
  await page.getByLabel("Currency").fill("usd");
  await page.keyboard.press("Enter");
  await page.getByText("Check the numbers for __proto__: prices must be 0 or more.").waitFor();
  await row.getByLabel("Output / 1M").fill("12");
  await setFaults(page, { delayMs: 300, only: "PUT" });
  const before = await requestsTo(page, "PUT /api/config");
  await button(page, "Save").dblclick();
  await expect.poll(() => row.getByLabel("Input / 1M").inputValue()).toBe("0"); // The value that the server has stored.
  expect(await requestsTo(page, "PUT /api/config")).toBe((before ?? 0) + 1);
  const billing = await page.evaluate(() => JSON.stringify(window.galleryServer?.state.config.billing));
  expect(billing).toBe(
    '{"currency":"USD","prices":{"default":{"inputPerMillion":4,"outputPerMillion":18},"__proto__":{"inputPerMillion":0,"outputPerMillion":12}}}',
  );
  await expectAccessible(page);
});

test("a typed domain shows its DNS record, and is connected and removed", async () => {
  const page = await openScreen("custom-domain", 390);
  const domain = page.getByLabel("Your domain", { exact: true });
  await domain.fill("https://bots.example.com:8443");
  await page.getByText("Enter an address, such as bots.example.com, to see its DNS values.").waitFor();
  await domain.press("Enter");
  await page.getByRole("alert").getByText("Enter a public domain").waitFor();
  expect(await domain.inputValue()).toBe("https://bots.example.com:8443");

  await domain.fill("Büro.example.com.");
  const record = page.getByRole("region", { name: "Add this record in your domain provider’s DNS settings" });
  await record.getByText("xn--bro-hoa.example.com").waitFor();
  await record.getByText("192.0.2.7").waitFor();
  await domain.press("Enter");
  await page.getByText("Domain verified and connected.").waitFor();
  await page.getByText("https://xn--bro-hoa.example.com").waitFor();
  await page.getByText("Advanced server setup").press("Enter");
  await expectAccessible(page);
  await button(page, "Remove custom address").press("Enter");
  await page.getByText("Custom address removed.").waitFor();
  expect(await domain.inputValue()).toBe("");
});
