import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Frame, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { enterCode, type RunningApp, signInWithCode, startApp } from "./app";
import { chooseCodeMode, codeFrame } from "./code";
import { answerDialog } from "./design";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

/** A phone's page, which reaches Orvane Code in a desktop window through a platform that outlives that window. */
describe.skipIf(!canShowWindows)("phone access", () => {
  let platform: RunningApp;
  let desktop: Desktop;
  let app: DesktopApp;
  let code: Frame;
  let phone: Page;
  /** The desktop app's data folder. */
  let data: string;
  let folder: string;
  let agentId: string;
  /** What the phone sent to the tunnel, and got from it. */
  const carried: string[] = [];

  const press = (name: string) => code.getByRole("button", { name, exact: true }).click();
  async function send(text: string) {
    await code.getByRole("textbox", { name: "Message" }).fill(text);
    await press("Send");
  }
  async function request(method: string, path: string, json?: object) {
    return phone.evaluate(async ([method, path, body]) => (await fetch(`/api/ide/${path}`, { method, body })).json(), [
      method,
      path,
      json && JSON.stringify(json),
    ] as const);
  }
  async function command(fields: object) {
    const { id } = await request("POST", "command", { agentId, ...fields });
    const answer = () => request("GET", `result/${id}`);
    await expect.poll(answer, { timeout: 30_000 }).toMatchObject({ done: true });
    return (await answer()).result;
  }
  const chat = async () => (await request("GET", `agent?id=${agentId}&file=agents/${agentId}.json`)).detail;
  const chatWith = (text: string) =>
    expect.poll(async () => JSON.stringify(await chat()), { timeout: 30_000 }).toContain(text);
  const state = () => request("GET", "state");
  async function copyLink() {
    await press("Copy link");
    await press("Copied");
    const message = code.getByRole("textbox", { name: "Message" });
    await code.getByRole("button", { name: /^write/ }).click();
    await message.press("ControlOrMeta+V");
    const link = await message.inputValue();
    await message.fill("");
    return link;
  }

  beforeAll(async () => {
    platform = await startApp();
    const device = await platform.browser.newContext({
      viewport: { width: 390, height: 780 },
      hasTouch: true,
      isMobile: true,
    });
    phone = await device.newPage();
    await phone.goto(platform.address);
    await enterCode(phone, platform.email, platform.outbox);
    await phone.getByRole("button", { name: /Switch to Orvane Code/ }).waitFor();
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
    await press("Open a folder");
    await answerDialog(app, folder);
    await code.getByText("What shall we do in garden?").waitFor();
    await send("write `notes.txt`: Milk and honey");
    await code.getByRole("group", { name: /notes/ }).waitFor();
  }, 300_000);
  afterAll(async () => {
    await desktop?.stop();
    await platform?.stop();
  });

  test("the copied link pairs a phone, which allows what a chat waits for", async () => {
    await press("Chat details");
    await code.getByRole("switch", { name: "Remote Control" }).click();
    await code.getByRole("switch", { name: "Remote Control", checked: true }).waitFor();
    await expectAccessible(code);
    await press("Settings");
    await code.getByRole("switch", { name: "Phone access" }).click();
    await code.getByText("Ready for your phone").waitFor();
    await expectAccessible(code);
    await phone.getByRole("button", { name: /Switch to Orvane Code/ }).tap();
    await phone.getByRole("button", { name: /^Orvane Code/ }).tap();
    await phone.getByLabel("Pairing link").fill(await copyLink());
    await phone.getByRole("button", { name: "Pair", exact: true }).tap();
    await phone.getByText("Needs you · 1").waitFor();
    await phone.getByRole("button", { name: /notes/ }).tap();
    await phone.getByRole("button", { name: "Allow once" }).tap();
    await phone.getByText("I wrote").waitFor();
    expect(readFileSync(join(folder, "notes.txt"), "utf8")).toBe("Milk and honey\n");
    agentId = (await state()).state.agents[0].id;
  });

  test("the phone sends a photo, answers, stops a turn, and opens a file and a page", async () => {
    const photo = readFileSync("public/orvane-icon.png").toString("base64");
    const image = await request("POST", "upload", { mime: "image/png", data: photo });
    await command({ kind: "send", text: "", images: [image] });
    await chatWith("You sent me");
    expect(readFileSync(join(folder, "photo-1.png")).toString("base64")).toBe(photo);

    await command({ kind: "send", text: 'ask me "Tea?" (green, black)' });
    await chatWith('"questions"');
    const [{ id: requestId }] = (await chat()).agent.pending;
    await command({ kind: "answer", requestId, answers: { Question: "green" } });
    await chatWith("You answered: green");

    await command({ kind: "send", text: "think for 60 seconds" });
    await chatWith('"status":"running"');
    await command({ kind: "cancel" });
    await chatWith("Stopped");

    const opened = async ({ media }: { media: { id: string } }) =>
      Buffer.from((await request("GET", `media/${media.id}`)).data, "base64").toString();
    expect(await opened(await command({ kind: "open", path: "notes.txt" }))).toBe("Milk and honey\n");
    const server = createServer((_request, response) =>
      response.setHeader("content-type", "text/html").end("<h1>Served here</h1>"),
    ).listen(0, "127.0.0.1");
    onTestFinished(() => void server.close());
    await new Promise((resolve) => server.once("listening", resolve));
    const url = `http://localhost:${(server.address() as AddressInfo).port}/`;
    expect(await opened(await command({ kind: "page", url }))).toContain("Served here");

    expect(carried.length).toBeGreaterThan(20);
    for (const text of ["Milk", "garden", "green", "Served", photo.slice(40, 80)]) {
      expect(carried.filter((message) => message.includes(text) || message.includes(btoa(text)))).toEqual([]);
    }
  });

  test("with the app closed the phone says so, and it recovers by itself", async () => {
    app.quit();
    await app.ended;
    await expect.poll(state, { timeout: 40_000 }).toMatchObject({ ok: false, offline: true });
    app = await desktop.start();
    await expect.poll(state, { timeout: 60_000 }).toMatchObject({ ok: true, state: { agents: [{ id: agentId }] } });
  });

  test("a new code asks to pair again, and signing out ends the access", async () => {
    const page = await app.page();
    code = await codeFrame(page);
    await press("Settings");
    await press("New code");
    await code.getByRole("img", { name: "Pairing code" }).waitFor();
    await expectAccessible(code);
    await press("Done");
    await expect.poll(state).toMatchObject({ ok: false, repair: true });
    await request("POST", "pairing", { link: await copyLink() });
    await expect.poll(state).toMatchObject({ ok: true });

    await press("Settings");
    await press("Sign out");
    await page.getByLabel("Email").waitFor();
    await expect.poll(state, { timeout: 40_000 }).toMatchObject({ ok: false, offline: true });
    expect(readFileSync(join(data, "secrets.json"), "utf8")).not.toContain("phone-access");
    expect(existsSync(join(data, "code", "phone-access"))).toBe(false);
  });
});
