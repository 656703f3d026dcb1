import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Frame, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, signInWithCode, startApp } from "./app";
import { chooseCodeMode, codeFrame, leaveCodeMode } from "./code";
import { answerDialog } from "./design";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

/** A phone that is connected to Orvane Code in a desktop window. The platform in between outlives that window. */
describe.skipIf(!canShowWindows)("phone access", () => {
  let platform: RunningApp;
  let desktop: Desktop;
  let app: DesktopApp;
  let code: Frame;
  let phone: Page;
  /** The desktop app's data folder. */
  let data: string;
  let folder: string;
  /** The data that the phone has sent to and received from the tunnel. */
  const carried: string[] = [];

  const pressButton = (name: string) => code.getByRole("button", { name, exact: true }).click();
  async function sendMessage(text: string) {
    await code.getByRole("textbox", { name: "Message" }).fill(text);
    await pressButton("Send");
  }
  async function callRemoteApi(method: string, path: string, json?: object) {
    return phone.evaluate(async ([method, path, body]) => (await fetch(`/api/ide/${path}`, { method, body })).json(), [
      method,
      path,
      json && JSON.stringify(json),
    ] as const);
  }
  const readState = () => callRemoteApi("GET", "state");
  async function copyPairingLink(): Promise<string> {
    const copied = code.getByRole("button", { name: "Copied", exact: true }).waitFor(); // The text soon disappears.
    await pressButton("Copy link");
    await copied;
    const message = code.getByRole("textbox", { name: "Message" });
    await code.getByRole("button", { name: /^write/ }).click();
    await message.press("ControlOrMeta+V");
    await expect.poll(() => message.inputValue()).not.toBe("");
    const link = await message.inputValue();
    await message.fill("");
    return link;
  }

  const tapButton = (name: string | RegExp) => phone.getByRole("button", { name, exact: true }).last().tap();
  async function sendFromPhone(text: string) {
    await phone.getByLabel("Message this agent").fill(text);
    await tapButton("Send");
  }

  beforeAll(async () => {
    platform = await startApp();
    phone = await platform.signIn(
      await platform.browser.newContext({ viewport: { width: 390, height: 780 }, hasTouch: true, isMobile: true }),
    );
    phone.on("response", async (response) => {
      if (!response.url().includes("/tunnel/rpc/")) return;
      carried.push(response.request().postData() ?? "", await response.text().catch(() => ""));
    });
    const settings = await phone.evaluate(() =>
      JSON.parse(document.querySelector('meta[name="orvane-settings"]')?.getAttribute("content") ?? "{}"),
    );
    const variables = {
      ORVANE_BACKEND_URL: settings.backendUrl,
      ORVANE_WEB_URL: settings.webUrl,
      ORVANE_AUTH_SERVICE_URL: settings.authServiceUrl,
      ORVANE_AUTH_SERVICE_KEY: settings.authServiceKey,
    };
    const subfolder = join("hosted", new URL(settings.backendUrl).host.replace(":", "_"));
    desktop = await openDesktop({ variables, subfolder });
    data = join(desktop.data, subfolder);
    folder = join(desktop.home, "garden");
    mkdirSync(folder);
    app = await desktop.start();
    const page = await app.page();
    await signInWithCode(page, platform.email, platform.outbox);
    await chooseCodeMode(page);
    code = await codeFrame(page);
    await pressButton("Open a folder");
    await answerDialog(app, folder);
    await code.getByText("What shall we do in garden?").waitFor();
    await sendMessage("write `notes.txt`: Milk and honey");
    await code.getByRole("group", { name: /notes/ }).waitFor();
  });
  afterAll(async () => {
    await desktop?.stop();
    await platform?.stop();
  });

  test("the copied link pairs a phone, which allows what a chat waits for", async () => {
    await pressButton("Chat details");
    await code.getByRole("switch", { name: "Remote Control" }).click();
    await code.getByRole("switch", { name: "Remote Control", checked: true }).waitFor();
    await expectAccessible(code);
    await pressButton("Settings");
    await code.getByRole("switch", { name: "Phone access" }).click();
    await code.getByText("Ready for your phone").waitFor();
    await expectAccessible(code);
    const link = await copyPairingLink();

    await tapButton(/Switch to Orvane Code$/);
    await tapButton(/^Orvane Code/);
    await phone.getByLabel("Pairing link").fill(link);
    await tapButton("Pair");
    await phone.getByText("Needs you · 1").waitFor();
    await phone.getByText("Needs your approval").tap();
    await phone.getByText("● Live").waitFor(); // The request moves while the transcript is loading.
    await tapButton("Allow once");
    await phone.getByText("I wrote").waitFor();
    expect(readFileSync(join(folder, "notes.txt"), "utf8")).toBe("Milk and honey\n");
  });

  test("the phone sends a photo, answers, stops a turn, and opens a file and a page", async () => {
    await phone.locator("input[accept='image/*']").setInputFiles("public/orvane-icon.png");
    await phone.getByRole("button", { name: "Remove photo" }).waitFor();
    await sendFromPhone("");
    await phone.getByText("You sent me").waitFor();
    const photo = readFileSync(join(folder, "photo-1.jpg")).toString("base64");

    await sendFromPhone('ask me "Tea?" (green, black)');
    await tapButton("green");
    await tapButton("Send answer");
    await phone.getByText("You answered: green").waitFor();

    await sendFromPhone("think for 60 seconds");
    await tapButton("Stop");
    await phone.getByText("Stopped", { exact: true }).waitFor();

    const server = createServer(({ url }, response) => {
      const [type, body] =
        url === "/page.js"
          ? ["text/javascript", 'document.querySelector("h1").textContent = "Served here"']
          : ["text/html", '<script defer src="page.js"></script><h1></h1>'];
      response.setHeader("content-type", type).end(body);
    }).listen(0, "127.0.0.1");
    onTestFinished(() => void server.close());
    await new Promise((resolve) => server.once("listening", resolve));
    await sendFromPhone(`say: http://localhost:${(server.address() as AddressInfo).port}/`);
    await tapButton(/^Page on your computer/);
    await phone.frameLocator("iframe").getByText("Served here").waitFor();
    await tapButton("Close");
    await tapButton(/^Files/);
    await tapButton(/^notes.txt/);
    await phone.getByRole("region", { name: "Source" }).getByText("Milk and honey").waitFor();
    await tapButton("Close");

    expect(carried.length).toBeGreaterThan(20);
    // These texts are long or contain a space, because encrypted messages contain any four letters by chance.
    for (const text of ["Milk and honey", "garden", "green, black", "Served here", photo.slice(40, 80)]) {
      expect(carried.filter((message) => message.includes(text) || message.includes(btoa(text)))).toEqual([]);
    }
  });

  test("the phone says when the app is closed; after a restart, both devices show that a chat is waiting", async () => {
    await leaveCodeMode(await app.page());
    app.quit();
    await app.ended;
    await phone.getByText("Computer offline · reconnecting…").waitFor();
    app = await desktop.start();
    await phone.getByText("● Live").waitFor({ timeout: 150_000 });

    await sendFromPhone("run `true`");
    await phone.getByRole("button", { name: "Allow once" }).waitFor();
    const page = await app.page();
    await page.getByRole("button", { name: /^Orvane\. Switch.*waits for you$/ }).waitFor();
    await chooseCodeMode(page);
  });

  test("a new code asks to pair again and ends the mode that the phone has set, and signing out ends the access", async () => {
    const [{ id: agentId }] = (await readState()).state.agents;
    const chatMode = async () => (await readState()).state?.agents[0]?.mode.label;
    await callRemoteApi("POST", "command", { kind: "mode", agentId, modeId: "bypass" });
    await expect.poll(chatMode).toBe("Never ask");
    const page = await app.page();
    code = await codeFrame(page);
    await pressButton("Settings");
    await pressButton("New code");
    await code.getByRole("img", { name: "Pairing code" }).waitFor();
    await expectAccessible(code);
    await pressButton("Done");
    await phone.getByText("Orvane Code has a new pairing code.").waitFor();
    await callRemoteApi("POST", "pairing", { link: await copyPairingLink() });
    await expect.poll(chatMode).toBe("Ask first");

    await pressButton("Settings");
    await pressButton("Sign out");
    await page.getByLabel("Email").waitFor();
    await expect.poll(readState).toMatchObject({ ok: false, offline: true });
    await expect.poll(() => readFileSync(join(data, "secrets.json"), "utf8")).not.toContain("phone-access");
    await expect.poll(() => existsSync(join(data, "code", "phone-access"))).toBe(false);
  });
});
