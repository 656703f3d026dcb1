import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { openComputerPanel, writeComputerFile } from "./computer-panel";
import { callApi, putToSleep, sendMessage, setUpBot } from "./conversation";

let app: RunningApp;
let page: Page;
let bot: Bot;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  bot = await setUpBot(app, page, "Ada");
  await callApi(page, "PATCH", `/api/bots/${bot.id}/tasks/${bot.threadId}`, { approvalMode: "full" });
});
afterAll(() => app?.stop());

const button = (name: string) => page.getByRole("button", { name, exact: true });

async function openDeployments(): Promise<void> {
  await button("Tools").click();
  await page.getByRole("menuitem", { name: "Deployments" }).click();
  await page.getByRole("heading", { name: "Deployments" }).waitFor();
}

/** Opens the site's link in a new tab and returns the page's text. */
async function visitSite(): Promise<string> {
  const [site] = await Promise.all([app.context.waitForEvent("page"), page.getByTitle(/^http:..live-/).click()]);
  await site.waitForLoadState();
  const text = await site.locator("body").innerText();
  await site.close();
  return text.trim();
}

test("a folder is published from the Files view, and its site is managed on the Deployments page", async () => {
  await writeComputerFile(page, bot, "site/index.html", "First version");
  const panel = await openComputerPanel(page);
  await panel.getByRole("button", { name: "site Folder" }).press("Enter");
  await panel.getByRole("button", { name: "Deploy site" }).click();
  await panel.getByRole("button", { name: /live-site-\w+\.localhost/ }).waitFor();
  await writeComputerFile(page, bot, "site/index.html", "Second version");
  await putToSleep(page, bot);

  await openDeployments();
  await page.getByText("1 app · 1 live").waitFor();
  await expectAccessible(page);
  expect(await visitSite()).toBe("First version");

  await button("Edit site").click();
  await page.getByLabel("Build command").fill('echo "Hello $GUEST" > index.html');
  await page.keyboard.press("Escape");
  await button("Edit site").click();
  await page.getByText("Your changes aren’t saved yet.").waitFor();
  await button("Add").click();
  await page.getByRole("alert").getByText("Every environment variable needs a name.").waitFor();
  await page.getByLabel("Variable 1 name").fill("GUEST");
  await page.getByLabel("Variable 1 value").fill("Bo");
  await expectAccessible(page);
  await button("Save").click();
  await page.getByText("Config saved. Redeploy to put the change live.").waitFor();
  expect(await visitSite()).toBe("First version");
  await button("Redeploy site").click();
  await page.getByRole("button", { name: "Redeploy site", disabled: false }).waitFor();
  await page.getByText("Config saved.").waitFor({ state: "hidden" });
  expect(await visitSite()).toBe("Hello Bo");

  await button("Logs site").click();
  await page.getByRole("dialog", { name: "Logs for site" }).getByText("The site is online").waitFor();
  await page.keyboard.press("Escape");

  await button("Stop site").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Stop site" }).click();
  await page.getByText("Stopped", { exact: true }).waitFor();
  expect(await visitSite()).toBe("This site is offline.");
  await button("Redeploy site").click();
  await page.getByText("Live", { exact: true }).waitFor();
  expect(await visitSite()).toBe("Hello Bo");

  await button("Delete site").click();
  await button("Delete and take down").click();
  await page.getByText("Nothing deployed yet").waitFor();
  await button("Back").click();
  await page.getByRole("textbox", { name: "Message Ada" }).waitFor();
});

test("a deployment that outlasts its request is watched to its end", async () => {
  await writeComputerFile(page, bot, "slow/index.html", "Slow");
  await callApi(page, "POST", `/api/bots/${bot.id}/deploy`, { path: "slow" });
  const { config } = (await callApi(page, "GET", `/api/bots/${bot.id}/apps/slow/config`)) as unknown as {
    config: object;
  };
  const build = { command: "until [ -e /tmp/go ]; do sleep 0.1; done", outDir: "" };
  await callApi(page, "PATCH", `/api/bots/${bot.id}/apps/slow/config`, { config: { ...config, build } });
  await app.setFaults({ deployWait: 100, buildTime: 10_000 });
  await openDeployments();
  const busy = page.getByText("Deploying", { exact: true }).or(page.getByText("Building", { exact: true }));
  const watched = Promise.all([page.getByText("Still deploying").waitFor(), busy.first().waitFor()]);
  await button("Redeploy slow").click();
  await watched;
  await page.getByText("The build was ended because it took longer than").waitFor({ timeout: 90_000 });
  expect(await visitSite()).toBe("Slow");
  await app.setFaults({});
  await button("Back").click();
});

test("a first deployment that gets no answer in time is not called failed, and the list shows it", async () => {
  await writeComputerFile(page, bot, "first/index.html", "First");
  const panel = await openComputerPanel(page);
  await panel.getByRole("button", { name: "first Folder" }).press("Enter");
  await app.setFaults({ deployWait: 0 });
  await panel.getByRole("button", { name: "Deploy first" }).click();
  // The deployment may have ended before the app polls its status.
  const isLive = panel.getByRole("button", { name: /live-first-/ });
  await panel.getByText("first is still being deployed.").or(isLive).first().waitFor();
  await app.setFaults({});
  await openDeployments();
  await page.getByTitle(/^http:..live-first-/).waitFor();
  await button("Back").click();
});

test("the agent deploys a folder", async () => {
  await writeComputerFile(page, bot, "shop/index.html", "Shop");
  await sendMessage(page, "deploy `shop`");
  const link = page.getByRole("log").getByRole("link", { name: /live-shop-\w+\.localhost/ });
  await link.waitFor();
});

test("the address of a deployment arrives after its panel was closed", async () => {
  await writeComputerFile(page, bot, "late/index.html", "Late");
  const panel = await openComputerPanel(page);
  await panel.getByRole("button", { name: "late Folder" }).press("Enter");
  await app.setFaults({ delay: { "/v1/projects": 600_000 } });
  await panel.getByRole("button", { name: "Deploy late" }).click();
  await panel.getByRole("button", { name: "Close", exact: true }).click();
  await app.setFaults({}); // Ends the delay.
  await page
    .getByRole("status")
    .getByText(/^Live: http:..live-late-/)
    .waitFor();
});
