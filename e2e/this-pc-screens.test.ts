import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { signInWithCode } from "./app";
import { launchBrowser } from "./browser";
import { platformOf } from "./code";
import { callApi, expectReply, makeBotSay, sendMessage, stopButton } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop, pressInDialog } from "./desktop";
import { canShowWindows } from "./display";

describe.skipIf(!canShowWindows)("the screens of This PC", () => {
  let desktop: Desktop;
  let app: DesktopApp;
  let page: Page;
  let garden: string;
  let orchard: string;

  beforeAll(async () => {
    desktop = await openDesktop();
    garden = join(desktop.home, "garden");
    orchard = join(desktop.home, "orchard");
    mkdirSync(orchard);
    mkdirSync(join(garden, "beds"), { recursive: true });
    writeFileSync(join(garden, "beds", "roses.md"), "Prune in March");
    app = await desktop.start();
    page = await app.page();
    const { email, outbox } = await platformOf(app);
    await signInWithCode(page, email, outbox);
    await makeBotSay(page, "Ready");
  });
  afterAll(() => desktop?.stop());

  const composerChip = (name: string) => page.locator("[data-tour=composer]").getByRole("button", { name });

  const field = () => page.getByRole("textbox", { name: /^Message / });

  async function choosePlace(name: RegExp): Promise<void> {
    await composerChip("Cloud").or(composerChip("This PC")).click();
    await page.getByRole("menuitemradio", { name }).click();
  }

  /** Shares a folder through the shell's dialog. */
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
    await shareFolder("~/garden");
    await composerChip("garden").waitFor();
    await composerChip("This PC Connected").waitFor();
    await page.locator("[data-thread-location]").getByText("garden").waitFor();
    await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe("TEXTAREA");

    await expectReply(page, "write `plan.txt`: Sow beans", "I wrote");
    expect(readFileSync(join(garden, "plan.txt"), "utf8")).toBe("Sow beans");
  });

  test("suggests the files of the folder, until the thread moves back to the cloud", async () => {
    await field().pressSequentially("Compare @pl");
    await page.locator("[data-mention-index]", { hasText: "plan.txt" }).waitFor();
    await page.keyboard.press("Enter");
    await field().pressSequentially("with @ros");
    await page.locator("[data-mention-index]", { hasText: "beds/roses.md" }).click();
    expect(await field().inputValue()).toBe(`Compare ${garden}/plan.txt with ${garden}/beds/roses.md `);
    await field().fill("");

    await choosePlace(/^Cloud/);
    await composerChip("garden").waitFor({ state: "detached" });
    await field().pressSequentially("@mi");
    await page.locator("[data-mention-index]", { hasText: "Milo" }).waitFor();
    await field().fill("@plan");
    expect(await page.locator("[data-mention-index]").count()).toBe(0);
    await field().fill("");
    await expectReply(page, "read `plan.txt`", "Not found");
  });

  test("says where a download was saved, and shows it there", async () => {
    await page.evaluate(() => {
      const href = URL.createObjectURL(new Blob(["beans"]));
      Object.assign(document.createElement("a"), { href, download: "seeds.txt" }).click();
    });
    await page.getByText("Saved to Downloads").waitFor();
    await page.getByRole("button", { name: "Show in folder" }).click();
    await expect.poll(desktop.openedAddresses).toContain("Downloads/seeds.txt");
  });

  test("looks for a file of this computer that a reply links to", async () => {
    await expectReply(page, "say: See [plans](/home/ada/my%20plans.txt)", "See plans");
    await page.getByRole("main").getByRole("button", { name: "Show in folder" }).click();
    await page.getByText("/home/ada/my plans.txt is no longer there").waitFor();
  });

  test("a new-thread link opens a titled thread in its folder, once the user allows the folder", async () => {
    const [bot] = (await callApi(page, "GET", "/api/bots")).bots;
    const link = `orvanebot://new-thread?bot=${bot?.id}&folder=${encodeURIComponent(orchard)}&title=Pick%20apples`;
    await (await desktop.start(link)).ended;
    const question = page.getByRole("alertdialog", { name: /wants to use$/ });
    await question.getByText(orchard).waitFor();
    await question.getByRole("button", { name: "Allow" }).click();
    await pressInDialog(await app.dialog(), "Allow");
    await composerChip("orchard").waitFor();
    await page.getByRole("complementary").getByText("Pick apples").waitFor();
    await expectReply(page, "write `list.txt`: Apples", "I wrote");
    expect(existsSync(join(orchard, "list.txt"))).toBe(true);
  });

  test("tests the key of fast mode before it saves it, and removes it", async () => {
    await composerChip("Fast").click();
    const menu = page.getByRole("dialog", { name: "Fast mode" });
    const key = menu.getByLabel("OpenRouter key");
    const press = (name: string) => menu.getByRole("button", { name, exact: true }).click();
    await key.fill("sk-or-rejected-0123456789");
    await press("Save");
    await menu.getByText(/rejected/).waitFor();
    expect(await menu.getByRole("button", { name: "Save anyway" }).count()).toBe(0);
    await key.fill("sk-or-good-0123456789abcdef");
    await press("Save");
    await menu.getByRole("menuitemcheckbox", { name: /^Use fast mode On/, checked: true }).waitFor();
    await expectAccessible(page);
    await press("Test key");
    await menu.getByText(/^✓ Works: answered in/).waitFor();
    await press("Remove key");
    await key.waitFor();
    await press("Done");
  });

  test("the folder's menu changes what bots may do here", async () => {
    await composerChip("orchard").click();
    const menu = page.getByRole("dialog", { name: "Working folder" });
    const ask = menu.getByRole("menuitemcheckbox", { name: /^Ask before each action/ });
    await ask.and(page.locator(":enabled")).click();
    await menu.getByText("You approve each file, command and click").waitFor();
    await expectAccessible(page);
    await page.keyboard.press("Escape");
    await sendMessage(page, "write `more.txt`: Pears");
    await page.getByRole("button", { name: "Allow once" }).click();
    await expect.poll(() => existsSync(join(orchard, "more.txt"))).toBe(true);
    await composerChip("orchard").and(page.locator(":enabled")).click();
    await ask.and(page.locator(":enabled")).click();
    await menu.getByText("Orvane acts right away").waitFor();
    await page.keyboard.press("Escape");
    // The approval mode does not apply to this computer. Its menu must say so.
    await page.getByRole("button", { name: /^Ask for approval/ }).click();
    await page.getByText("On This PC, the bot acts without asking").waitFor();
    await page.keyboard.press("Escape");
  });

  test("says when a stop could not be confirmed, until the next message", async () => {
    await sendMessage(page, "run `touch started; sleep 600`");
    await expect.poll(() => existsSync(join(orchard, "started"))).toBe(true);
    const frozen = workerPid();
    process.kill(frozen, "SIGSTOP");
    await stopButton(page).click();
    await page.locator("[data-thread-location]").getByText("Stop could not be confirmed").waitFor();
    await composerChip("This PC Stop could not be confirmed").waitFor();
    // Wait until the new worker is connected, because a message that is sent earlier could time out before that.
    const connection = () => page.evaluate(async () => (await window.vyr?.localComputer?.status())?.connection);
    await expect.poll(async () => workerPid() !== frozen && (await connection())).toBe("connected");
    await expectReply(page, "run `echo $((6 * 7)) apples`", "42 apples");
    await composerChip("This PC Connected").waitFor();
  });

  test("in a plain browser, the thread works while the app is connected and is offline otherwise", async () => {
    const browser = await launchBrowser();
    const web = await browser.newPage();
    const { email, outbox } = await platformOf(app);
    await web.goto(/is ready: (\S+)/.exec(app.output())?.[1] ?? "");
    await signInWithCode(web, email, outbox);
    const line = web.locator("[data-thread-location]");
    await line.getByText("online").waitFor();
    await expectReply(web, "run `echo $((7 * 7)) apples`", "49 apples");
    await page.evaluate(() => window.vyr?.localComputer?.unpair());
    await web.reload();
    await line.getByText("offline").waitFor();
    await sendMessage(web, "read `list.txt`");
    await web.getByText(/is offline \(asleep, or Orvane Zoravar is closed there\)/).waitFor();
    await browser.close();
  });

  /** Returns the process id of the worker, which is a child process of the shell. */
  function workerPid(): number {
    const { pid } = JSON.parse(readFileSync(join(desktop.data, "window-in-use.json"), "utf8"));
    return Number(execFileSync("pgrep", ["-P", String(pid), "-f", "worker/main.js"], { encoding: "utf8" }));
  }
});
