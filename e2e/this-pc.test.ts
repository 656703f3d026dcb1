import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { type RunningApp, signInWithCode, startApp } from "./app";
import { callApi, expectReply, sendMessage, setUpBot, stopButton, waitUntilIdle } from "./conversation";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

const TEXT = "Tëa 🫖\n\tfor two  \n\n'$HOME'";

/** The desktop app is connected to the platform of another app, whose page simulates the user's other devices. */
describe.skipIf(!canShowWindows)("a thread on the user's own computer", () => {
  let platform: RunningApp;
  let phone: Page;
  let desktop: Desktop;
  let app: DesktopApp;
  let page: Page;
  let bot: Bot;
  let folder: string;
  let other: string;

  const placeOn = async (device: Page) => {
    const { tasks } = (await callApi(device, "GET", `/api/bots/${bot.id}`)).bot;
    return tasks.find(({ threadId }) => threadId === bot.threadId)?.execution;
  };
  const setPlace = async (execution: object) => {
    const path = `/api/bots/${bot.id}/tasks/${bot.threadId}`;
    expect((await callApi(page, "PATCH", path, { execution })).status).toBe(200);
  };
  /** Opens the thread on the other device, once that device shows where the thread works. */
  const openElsewhere = async () => {
    const place = await placeOn(page);
    const reload = async () => {
      await phone.reload();
      return placeOn(phone);
    };
    await expect.poll(reload).toEqual(place);
    await phone.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  };
  const computer = async () => {
    const response = await page.evaluate(() => fetch("/api/local-computer").then((response) => response.json()));
    return response.state;
  };
  /** Chooses "Allow" or "Deny" in the app's own dialog, which names the bot. */
  const answerInPage = (decision: "Allow" | "Deny") =>
    page.getByRole("alertdialog").getByRole("button", { name: decision }).click();
  /** Confirms the question in the shell's dialog window. */
  const confirmInDialog = async () => {
    const question = await app.dialog();
    const closed = question.waitForEvent("close");
    // The click closes the window, sometimes before Playwright has acknowledged it.
    await question
      .getByRole("button", { name: "Allow" })
      .click()
      .catch(() => {});
    await closed;
  };

  beforeAll(async () => {
    platform = await startApp();
    phone = await platform.signIn();
    const settings = JSON.parse(
      await phone.evaluate(() => document.querySelector('meta[name="orvane-settings"]')?.getAttribute("content") ?? ""),
    );
    const variables = {
      ORVANE_BACKEND_URL: settings.backendUrl,
      ORVANE_WEB_URL: settings.webUrl,
      ORVANE_AUTH_SERVICE_URL: `${settings.authServiceUrl}/`,
      ORVANE_AUTH_SERVICE_KEY: settings.authServiceKey,
    };
    desktop = await openDesktop({
      variables,
      subfolder: join("hosted", `127.0.0.1_${new URL(platform.platform).port}`),
    });
    folder = join(desktop.home, "it's mine");
    other = join(desktop.home, "other");
    for (const path of [folder, other]) mkdirSync(path);
    writeFileSync(join(other, "secret.txt"), "The teapot is blue");
    app = await desktop.start();
    page = await app.page();
    await signInWithCode(page, platform.email, platform.outbox);
    bot = await setUpBot(platform, page, "Juno");
    await callApi(page, "PATCH", `/api/bots/${bot.id}/tasks/${bot.threadId}`, { approvalMode: "full" });
    await platform.setFaults({ pace: 0 });
  });
  afterAll(async () => {
    await desktop?.stop();
    await platform?.stop();
  });

  test("the bot works in a folder that the user has shared", async () => {
    expect((await callApi(page, "POST", "/api/local-computer/connect")).status).toBe(200);
    await expect.poll(async () => (await computer()).connection).toBe("connected");
    const sharing = callApi(page, "POST", "/api/local-computer/share-folder", { botId: bot.id, folder });
    await answerInPage("Allow");
    await confirmInDialog();
    expect(await sharing).toMatchObject({ status: 200 });
    await setPlace({ target: "computer", workingDirectory: folder });

    await expectReply(page, `write \`tea/notes.txt\`:\n\`\`\`\n${TEXT}\n\`\`\``, "I wrote");
    expect(readFileSync(join(folder, "tea/notes.txt"), "utf8")).toBe(TEXT);
    await expectReply(page, "run `pwd && ls tea`", folder);
  });

  test("for another folder, the user is asked each time, and a reload repeats the question", async () => {
    const request = `read \`${join(other, "secret.txt")}\``;
    await sendMessage(page, request);
    await answerInPage("Deny");
    await page.getByText("You did not allow this").last().waitFor();
    await waitUntilIdle(page);

    await sendMessage(page, request);
    await page.getByRole("alertdialog").waitFor();
    await page.reload();
    await answerInPage("Allow");
    await confirmInDialog();
    await page.getByRole("log").getByText("The teapot is blue").last().waitFor();
    await waitUntilIdle(page);
  });

  test("from another device, the thread works on this computer while the app runs there", async () => {
    await openElsewhere();
    await expectReply(phone, "write `from-afar.txt`: Hello", "I wrote from-afar.txt");
    expect(readFileSync(join(folder, "from-afar.txt"), "utf8")).toBe("Hello");

    // A stop lasts until the user's next message from any device.
    await sendMessage(phone, "run `touch started; sleep 200; touch finished`");
    await expect.poll(() => existsSync(join(folder, "started"))).toBe(true);
    await stopButton(phone).click();
    await waitUntilIdle(phone);
    // On a very slow computer, the worker is killed and restarted instead.
    await expect.poll(async () => (await computer()).stopConfirmed).not.toBeNull();
    await expect.poll(async () => (await computer()).connection).toBe("connected");
    expect(existsSync(join(folder, "finished"))).toBe(false);
    await expectReply(phone, "write `again.txt`: Hello", "I wrote again.txt");
  });

  test("back in the cloud, the bot can't reach the computer", async () => {
    await setPlace({ target: "cloud" });
    await expectReply(page, "write `in-the-cloud.txt`: Hello", "I wrote in-the-cloud.txt");
    expect(existsSync(join(folder, "in-the-cloud.txt"))).toBe(false);
    const { deviceId } = await computer();
    const args = { computer: deviceId, path: join(folder, "from-afar.txt") };
    const call = { connector: "my-computer", action: "fs.read", args };
    await expectReply(
      page,
      `call \`zendrel_connectors_call\` with ${JSON.stringify(call)}`,
      "This thread doesn't work on",
    );
    await setPlace({ target: "computer", workingDirectory: folder });
  });

  test("once the app is closed there, other devices say that the computer is offline", async () => {
    await openElsewhere();
    const { deviceId } = await computer();
    app.quit();
    await app.ended;
    const isOnline = () =>
      phone.evaluate((id) => fetch(`/api/computers/${id}/online`).then((response) => response.json()), deviceId);
    await expect.poll(isOnline).toEqual({ online: false });
    await sendMessage(phone, "list `.`");
    await phone.getByText("is offline (asleep, or Orvane Zoravar is closed there)").waitFor();
  });
});
