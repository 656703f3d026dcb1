import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { signInWithCode } from "./app";
import { platformOf } from "./code";
import { expectReply, makeBotSay } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

describe.skipIf(!canShowWindows)("the screens of This PC", () => {
  let desktop: Desktop;
  let app: DesktopApp;
  let page: Page;
  let garden: string;

  beforeAll(async () => {
    desktop = await openDesktop();
    garden = join(desktop.home, "garden");
    mkdirSync(join(garden, "beds"), { recursive: true });
    writeFileSync(join(garden, "beds", "roses.md"), "Prune in March");
    app = await desktop.start();
    page = await app.page();
    const { email, outbox } = await platformOf(app);
    await signInWithCode(page, email, outbox);
    await makeBotSay(page, "Ready");
  }, 120_000);
  afterAll(() => desktop?.stop());

  const chip = (name: string) => page.locator("[data-tour=composer]").getByRole("button", { name });

  async function choosePlace(name: RegExp): Promise<void> {
    await chip("Cloud").or(chip("This PC")).click();
    await page.getByRole("menuitemradio", { name }).click();
  }

  /** Shares a folder in the shell's own dialog. */
  async function shareFolder(folder: string): Promise<void> {
    const dialog = await app.dialog();
    await dialog.getByLabel("Folder", { exact: true }).fill(folder);
    await pressInDialog(dialog, "Share this folder");
  }

  test("connects this computer after a question, and works in the chosen folder", async () => {
    await choosePlace(/^This PC/);
    const question = page.getByRole("alertdialog", { name: /^Connect .+ to Orvane\?$/ });
    await expectAccessible(page);
    await question.getByRole("button", { name: "Cancel" }).click();
    await choosePlace(/^This PC Connect /);
    await question.getByRole("button", { name: "Connect" }).click();
    await shareFolder(garden);
    await chip("garden").waitFor();
    await chip("This PC Connected").waitFor();
    await page.locator("[data-thread-location]").getByText("garden").waitFor();

    await expectReply(page, "write `plan.txt`: Sow beans", "plan.txt");
    expect(readFileSync(join(garden, "plan.txt"), "utf8").trim()).toBe("Sow beans");
  });
});

async function pressInDialog(dialog: Page, name: string): Promise<void> {
  const closed = dialog.waitForEvent("close");
  // The click closes the dialog, sometimes before Playwright has acknowledged it.
  await dialog
    .getByRole("button", { name, exact: true })
    .click()
    .catch(() => {});
  await closed;
}
