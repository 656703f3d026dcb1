import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { BOT_PAGE_POLICY } from "@/ui/focus-guard";
import { accountButton, signOut, skipWelcome } from "./app";
import { type Desktop, type DesktopApp, openDesktop, pressInDialog } from "./desktop";
import { canShowWindows } from "./display";

declare global {
  interface Window {
    heard: string[];
  }
}

const title = canShowWindows ? "the app's window" : "the app's window (skipped: neither a display nor Xvfb is here)";

describe.skipIf(!canShowWindows)(title, () => {
  let desktop: Desktop;
  let app: DesktopApp;
  let page: Page;

  beforeAll(async () => {
    desktop = await openDesktop();
    app = await desktop.start("orvanebot://thread/first?bot=b1");
    page = await app.page();
    await page.getByLabel("Email").waitFor();
  });
  afterAll(() => desktop?.stop());

  test("deep links from the first and from later launches reach the page's listener", async () => {
    const subscribeToLinks = () =>
      page.evaluate(() => {
        window.heard = [];
        window.vyr?.onDeepLink?.((link) => window.heard.push(link));
      });
    const waitForLinks = (count: number) =>
      page.waitForFunction((wanted) => window.heard.length >= wanted && window.heard, count);
    await page.reload(); // No listener was registered yet, so the link is still queued.
    await subscribeToLinks();
    expect(await (await waitForLinks(1)).jsonValue()).toEqual(["orvanebot://thread/first?bot=b1"]);

    const second = await desktop.start("orvanebot://thread/second");
    expect(await second.ended).toBe(0);
    expect(second.output()).toContain("already running");
    expect(await (await waitForLinks(2)).jsonValue()).toContain("orvanebot://thread/second");

    const folder = encodeURIComponent(join(desktop.home, "gone"));
    await desktop.start(`orvanebot://new-thread?bot=1b4e28ba-2fa1-41d2-883f-0016d3cca427&folder=${folder}`);
    const dialog = await app.dialog();
    await dialog.getByText("Its folder does not exist on this computer.").waitFor();
    await pressInDialog(dialog, "OK");

    // npm sets INIT_CWD to the folder in which it was run; relative folders are resolved there.
    desktop.environment.INIT_CWD = desktop.home;
    await desktop.start("no-such-folder");
    const other = await app.dialog();
    await other.getByText(`There is no folder ${join(desktop.home, "no-such-folder")}`).waitFor();
    await pressInDialog(other, "OK");
  });

  test("a bot's embedded page cannot access the bridge, use the app's permissions or navigate the window", async () => {
    const server = createServer((_request, response) => {
      response.setHeader("content-type", "text/html");
      response.end(
        `<input><script>setInterval(() => document.querySelector("input").focus(), 20)</script><button onclick="window.open('/other')">Open</button><button onclick="top.location = '/away'">Leave</button>`,
      );
    });
    await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
    const address = `http://p3000-bot.localhost:${(server.address() as AddressInfo).port}`;
    await page.evaluate(
      ([src, allow]) => document.body.append(Object.assign(document.createElement("iframe"), { src, allow })),
      [`${address}/`, BOT_PAGE_POLICY] as const,
    );
    // Playwright's calls into the frame would count as the user's own actions there.
    await page.waitForTimeout(1000);
    expect(await page.evaluate(() => document.activeElement?.localName)).not.toBe("iframe");
    const frame = page.frameLocator("iframe");
    const permissions = async () => {
      const names = ["local-network-access", "notifications", "clipboard-read", "microphone"] as PermissionName[];
      const found = await Promise.all(names.map((name) => navigator.permissions.query({ name })));
      return found.map(({ state }) => state);
    };
    expect(await page.evaluate(permissions)).toEqual(Array(4).fill("granted"));
    expect(await frame.locator("body").evaluate(permissions)).toEqual(Array(4).fill("denied"));
    const exposedGlobals = () => Object.keys(globalThis).filter((name) => /vyr|orvane/i.test(name));
    expect(await frame.locator("body").evaluate(exposedGlobals)).toEqual([]);
    expect(await page.evaluate(exposedGlobals)).toContain("vyr");

    await frame.getByRole("button", { name: "Open" }).click();
    await expect.poll(desktop.openedAddresses).toContain(`${address}/other`);
    await frame.getByRole("button", { name: "Leave" }).click();
    await expect.poll(desktop.openedAddresses).toContain(`${address}/away`);
    await page.evaluate(() => window.open("https://example.com/?token=1"));
    await expect.poll(desktop.openedAddresses).toContain("https://example.com/?token=1");
    // Some mail programs attach every file that a link names.
    await page.evaluate(() => window.open("mailto:ada@example.com?attach=/etc/passwd&subject=Hi&body=a%26b"));
    await expect.poll(desktop.openedAddresses).toMatch(/^mailto:ada@example.com\?subject=Hi&body=a%26b$/m);
    expect(page.url()).toBe("http://orvanebot.localhost/");
    server.close();
    server.closeAllConnections();
  });

  test("a PDF's scripts don't run, wherever the PDF hides them", async () => {
    const dialogs: string[] = [];
    page.on("dialog", (dialog) => {
      dialogs.push(dialog.message());
      void dialog.dismiss();
    });
    const pdf = `%PDF-1.7
1 0 obj<</Type/Catalog/Pages 2 0 R/OpenAction<</S/GoTo/D[3 0 R/Fit]/Next<</S/JavaScript/JS(app.alert\\(1\\))>>>>>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>endobj
trailer<</Root 1 0 R>>`;
    await page.evaluate((text) => {
      const src = URL.createObjectURL(new Blob([text], { type: "application/pdf" }));
      // The viewer loads a PDF only once it is in view.
      const style = "position: fixed; inset: 0; width: 600px; height: 600px";
      document.body.append(Object.assign(document.createElement("iframe"), { src, title: "PDF", style }));
    }, pdf);
    const viewer = () => page.frames().find((frame) => frame.url().startsWith("chrome-extension:"));
    await expect.poll(viewer).toBeDefined();
    // The viewer shows its toolbar after it has run the scripts in the PDF's /OpenAction.
    await viewer()?.getByRole("button", { name: "Print" }).waitFor();
    await page.getByTitle("PDF", { exact: true }).evaluate((frame) => frame.remove());
    expect(dialogs).toEqual([]);
  });

  test("the browser's own shortcuts and windows are suppressed", async () => {
    const isLeftToBrowser = (keyCode: number) =>
      page.evaluate((keyCode) => {
        const held = window.vyr?.platform === "darwin" ? { metaKey: true } : { ctrlKey: true };
        const key = { ...held, keyCode, bubbles: true, cancelable: true };
        return document.body.dispatchEvent(new KeyboardEvent("keydown", key));
      }, keyCode);
    expect(await isLeftToBrowser("T".charCodeAt(0))).toBe(false);
    expect(await isLeftToBrowser("C".charCodeAt(0))).toBe(true);
    expect(await page.evaluate(() => history.length)).toBe(1); // Back has no page to go to.

    const tools = await page.context().newCDPSession(page);
    const { targetId } = await tools.send("Target.createTarget", { url: "chrome://version", newWindow: true });
    const openTargets = async () =>
      (await tools.send("Target.getTargets")).targetInfos.map((target) => target.targetId);
    await expect.poll(openTargets).not.toContain(targetId);
  });

  test("files are saved where the user chooses and never overwrite another file", async () => {
    const made = join(desktop.home, ".opennibbbot", "plan.txt");
    const downloads = join(desktop.home, "Downloads");
    mkdirSync(join(made, ".."));
    mkdirSync(downloads, { recursive: true });
    writeFileSync(made, "made by a bot");
    writeFileSync(join(downloads, "plan.txt"), "older");

    const saved = page.evaluate((path) => window.vyr?.saveFile?.(path), made);
    const dialog = await app.dialog();
    const name = dialog.getByLabel("File name");
    await name.waitFor();
    expect(await name.inputValue()).toBe("plan (2).txt");
    await name.fill("plan.txt");
    // Enter closes the dialog, sometimes before Playwright has acknowledged the key press.
    await name.press("Enter").catch(() => {});
    expect(await saved).toBe(join(downloads, "plan (1).txt"));
    expect(readFileSync(join(downloads, "plan (1).txt"), "utf8")).toBe("made by a bot");
    const rejection = page.evaluate(() =>
      window.vyr?.saveFile?.("/etc/hostname").catch((error: Error) => error.message),
    );
    expect(await rejection).toBe("Only files created by your bots can be saved");

    await page.evaluate(() => {
      const href = URL.createObjectURL(new Blob(["downloaded"]));
      Object.assign(document.createElement("a"), { href, download: "plan.txt" }).click();
    });
    await expect.poll(() => readdirSync(downloads).sort()).toEqual(["plan (1).txt", "plan (2).txt", "plan.txt"]);
    expect(readFileSync(join(downloads, "plan.txt"), "utf8")).toBe("older");
  });

  test("a token sign-in survives a crash and a restart, and the token is never stored in clear text", async () => {
    const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(app.output()) ?? [];
    await page.reload();
    await skipWelcome(page);
    await page.getByLabel("Email").fill(email);
    await page.getByRole("button", { name: "Send code" }).click();
    const code = page.getByLabel("Code from the email");
    await code.waitFor();
    const mails = await (await fetch(outbox, { headers: { accept: "application/json" } })).json();
    const asked = page.waitForRequest(
      (request) => request.url().includes("/v1/") && "authorization" in request.headers(),
    );
    await code.fill(mails[0].code);
    await page.getByRole("button", { name: "Sign in", exact: true }).click();
    const { authorization = "" } = (await asked).headers();
    const tokens = `${new URL(outbox).origin}/v1/accounts/tokens`;
    const headers = { authorization, "content-type": "application/json" };
    const made = await fetch(tokens, { method: "POST", headers, body: '{"name":"window"}' });
    const { token } = await made.json();

    await signOut(page, email);
    await page.getByRole("button", { name: "Send code" }).waitFor();
    await page.goto(`http://orvanebot.localhost/pair#code=${token}`);
    await page.getByRole("button", { name: "Connect" }).click();
    await accountButton(page, email).waitFor();
    await page.evaluate((secret) => {
      console.error(`refused: ${secret}`);
      return fetch(`http://127.0.0.1:1/?token=${secret}`).then(
        () => {},
        () => {}, // The browser logs the failed request, including its URL.
      );
    }, token);

    const tools = await page.context().newCDPSession(page);
    const crashed = page.waitForEvent("crash");
    tools.send("Page.crash").catch(() => {});
    await crashed;
    page = await app.page();
    await accountButton(page, email).waitFor();

    await page.evaluate(() => {
      localStorage.setItem("last-change", "kept");
      void window.vyr?.windowControls?.close();
    });
    expect(await app.ended).toBe(0);
    app = await desktop.start();
    page = await app.page();
    await accountButton(page, email).waitFor();
    expect(await page.evaluate(() => localStorage.getItem("last-change"))).toBe("kept");

    const log = readFileSync(join(desktop.data, "logs", "renderer.log"), "utf8");
    expect(log).toMatch(/refused: orvane_pat_…/);
    expect(log).toContain("http://127.0.0.1:1/?token=…");
    expect(log).toContain("[renderer] gone: ");
    expect(log + readFileSync(join(desktop.data, "secrets.json"), "utf8")).not.toContain(token.slice(12));
  });
});
