import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Frame, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { enterCode, signInWithCode, signOut } from "./app";
import { CODE_ORIGIN, chooseCodeMode, codeFrame, daemonPid, isCodeVisible, leaveCodeMode, platformOf } from "./code";
import { makeBotSay } from "./conversation";
import { answerDialog } from "./design";
import { type Desktop, type DesktopApp, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

describe.skipIf(!canShowWindows)("code mode", () => {
  let desktop: Desktop;
  let app: DesktopApp;
  let page: Page;
  let code: Frame;
  let folder: string;
  let platform: { email: string; outbox: string };
  let link: string;

  async function startApp(...links: string[]) {
    app = await desktop.start(...links);
    page = await app.page();
    platform = await platformOf(app);
  }
  async function sendMessage(text: string, to: Frame | Page = code) {
    await to.getByRole("button", { name: "Send" }).waitFor();
    await to.getByRole("textbox", { name: "Message" }).fill(text);
    await to.getByRole("button", { name: "Send" }).click();
  }
  const clickButton = (name: string) => code.getByRole("button", { name, exact: true }).click();
  const waitForMessage = (text: string | RegExp) => code.getByRole("log").getByText(text).last().waitFor();
  const codeSecrets = () =>
    Object.keys(JSON.parse(readFileSync(join(desktop.data, "secrets.json"), "utf8"))).filter((name) =>
      name.startsWith("code."),
    );
  const isRunning = (pid: number | undefined) => existsSync(`/proc/${pid}/cwd`);
  /** Starts a long-running command that first prints `text`. Returns its process id. */
  async function startSleeper(text = "Started") {
    const file = join(folder, `pid-${Date.now()}`);
    await sendMessage(`run \`echo $$ > ${file}; echo ${text}; exec sleep 600\``);
    await clickButton("Allow once");
    await expect.poll(() => existsSync(file) && readFileSync(file, "utf8")).toMatch(/\d\n/);
    return Number(readFileSync(file, "utf8"));
  }

  beforeAll(async () => {
    desktop = await openDesktop();
    folder = join(desktop.home, "garden");
    mkdirSync(folder);
    await startApp();
    await signInWithCode(page, platform.email, platform.outbox);
  });
  afterAll(() => desktop?.stop());

  test("starts on first use, fills the window and has the keyboard", async () => {
    expect(existsSync(join(desktop.data, "code"))).toBe(false);
    await chooseCodeMode(page);
    code = await codeFrame(page);
    await code.getByText("Welcome to Orvane Code").waitFor();
    const size = () => [innerWidth, innerHeight];
    await expect.poll(() => code.evaluate(size)).toEqual(await page.evaluate(size));
    const tools = await page.context().newCDPSession(page);
    const { windowId } = await tools.send("Browser.getWindowForTarget");
    await tools.send("Browser.setWindowBounds", { windowId, bounds: { width: 1000 } });
    await expect.poll(() => code.evaluate(() => innerWidth)).toBeLessThanOrEqual(1000);
    await expect.poll(() => code.evaluate(() => document.hasFocus())).toBe(true);
    await expectAccessible(code);
    await leaveCodeMode(page);
    await chooseCodeMode(page);
    await clickButton("Open a folder");
    await answerDialog(app, folder);
    await code.getByText("What shall we do in garden?").waitFor();
    await expectAccessible(code);
    await clickButton("New chat in garden");
    const focusedMessage = code.getByRole("textbox", { name: "Message" }).and(code.locator(":focus"));
    await focusedMessage.waitFor();
    await clickButton("Open a folder…");
    await answerDialog(app, folder);
    await focusedMessage.waitFor();
  });

  test("a chat writes a file, asks before a command, and Deny and Stop hold", async () => {
    await sendMessage("write `notes.txt`: Milk\nread `notes.txt`\nrun `touch denied`");
    await clickButton("Allow once");
    await code.getByRole("group", { name: "Run a command" }).waitFor();
    await expectAccessible(code);
    // Simulate the second click of a double click on the previous card.
    await code.getByRole("button", { name: "Allow once" }).dispatchEvent("click", { detail: 2 });
    await clickButton("Deny");
    await waitForMessage("You denied that");
    expect(readFileSync(join(folder, "notes.txt"), "utf8")).toBe("Milk\n");
    expect(existsSync(join(folder, "denied"))).toBe(false);

    const pid = await startSleeper("Halfway");
    await waitForMessage("Halfway");
    await page.keyboard.type("Half a");
    await clickButton("Stop");
    await waitForMessage("Canceled");
    await waitForMessage("Halfway");
    await expect.poll(() => isRunning(pid)).toBe(false);

    await code.getByRole("button", { name: "Send" }).waitFor();
    await page.keyboard.type(" sentence"); // No click is needed, and the space does not press "Send".
    await expect.poll(() => code.getByRole("textbox", { name: "Message" }).inputValue()).toBe("Half a sentence");
    // Simulate the second click of a double click on Stop.
    await code.getByRole("button", { name: "Send" }).dispatchEvent("click", { detail: 2 });
    await sendMessage("say: Next");
    await waitForMessage("Next");
    expect(await code.getByRole("log").getByText("Half a sentence").count()).toBe(0);
  });

  test("what is typed or pasted after choosing a mode or copying from a reply goes into the message", async () => {
    const mode = code.getByRole("combobox", { name: "Mode" });
    const message = code.getByRole("textbox", { name: "Message" });
    await mode.focus();
    await page.keyboard.type("Never mind");
    await expect.poll(() => message.inputValue()).toBe("Never mind");
    await mode.focus();
    await mode.dispatchEvent("mouseup"); // Simulate a choice by mouse, because no list opens without a window manager.
    await page.keyboard.press("End");
    await page.keyboard.type(" the");
    expect(await mode.inputValue()).toBe("default");
    await code
      .getByRole("log")
      .getByText("Next", { exact: true })
      .dblclick({ position: { x: 9, y: 9 } });
    await page.keyboard.press("Control+c");
    await page.keyboard.press("Control+v");
    await page.keyboard.type(", go on");
    await expect.poll(() => message.inputValue()).toBe("Never mind theNext, go on");
    await message.fill("");
  });

  test("an answer can have several lines, and its question stays in the chat; an unsent one moves to the message", async () => {
    const messageText = () => code.getByRole("textbox", { name: "Message" }).inputValue();
    await sendMessage('ask me "Opening hours?"');
    await code.getByRole("textbox", { name: "Your answer" }).click();
    await page.keyboard.type("Mo 9-18");
    await page.keyboard.press("Shift+Enter");
    await page.keyboard.type("Sa 9-14");
    await page.keyboard.press("Enter");
    await waitForMessage(/^You answered: Mo 9-18\s+Sa 9-14$/);
    await waitForMessage(/^Opening hours\?$/);
    expect(await messageText()).toBe("");

    await sendMessage('ask me "Closed on?"');
    await code.getByRole("textbox", { name: "Your answer" }).fill("Sunday");
    await clickButton("Stop");
    await expect.poll(messageText).toBe("Sunday");
    await code.getByRole("textbox", { name: "Message" }).fill("");
  });

  test("a request to write a long file shows the file's name and the buttons without scrolling", async () => {
    await sendMessage(`write \`long.sql\`: ${Array.from({ length: 200 }, (_, line) => `select ${line}`).join("\n")}`);
    const request = code.getByRole("group", { name: "Write long.sql" });
    await request.getByRole("button", { name: "Allow once" }).waitFor();
    const log = await code.getByRole("log").boundingBox();
    const title = await request.getByText("Write long.sql").boundingBox();
    expect(title?.y).toBeGreaterThanOrEqual(Number(log?.y));
    await clickButton("Deny");
    await code.getByRole("button", { name: "Send" }).waitFor();
  });

  test("screen readers announce a reply once, when it is complete", async () => {
    const announced = code.getByRole("log").evaluate(
      (log) =>
        new Promise<string[]>((resolve) => {
          const texts: string[] = [];
          new MutationObserver((changes) => {
            for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes]))
              if (node instanceof Element && !node.closest("[aria-live=off]")) texts.push(node.textContent.trim());
            if (texts.includes("One two three")) resolve(texts);
          }).observe(log, { childList: true, subtree: true });
        }),
    );
    await sendMessage("say: One two three");
    expect(await announced).toEqual(["say: One two three", "One two three"]);
  });

  test("a reply shows the pictures of the chat's folder", async () => {
    writeFileSync(join(folder, "sales chart.svg"), '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>');
    await sendMessage("say: ![Sales](<sales chart.svg>)");
    const picture = code.getByRole("img", { name: "Sales" });
    await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(40);
    // Without the checkerboard, black lines of a transparent image would be invisible on the black page.
    expect(await picture.evaluate((image) => getComputedStyle(image).backgroundImage)).toContain("gradient");
  });

  test("a wide table scrolls and does not split its numbers", async () => {
    const row = (text: string, last: string) => `|${`${text}|`.repeat(12)}${last}|`;
    await sendMessage(
      `say: Sales\n${[row("sum", "note"), row("-", "-"), row("48125.50", "long ".repeat(40))].join("\n")}`,
    );
    const table = code.getByRole("log").locator("table");
    const measure = (element: Element) => {
      const range = document.createRange();
      range.selectNodeContents(element.querySelector("td") ?? element);
      return { lines: range.getClientRects().length, isScrollable: element.scrollWidth > element.clientWidth };
    };
    await expect.poll(() => table.evaluate(measure)).toEqual({ lines: 1, isScrollable: true });
  });

  test("an opened step shows all of a long command, also of one without output", async () => {
    const command = `true ${"--option=value ".repeat(20)}--last`;
    await sendMessage(`run \`${command}\``);
    await clickButton("Allow once");
    await waitForMessage("The command finished.");
    const step = code.getByRole("log").locator("summary").last();
    const position = await step.boundingBox();
    await step.click();
    const isWhole = (element: Element) => element.scrollWidth <= element.clientWidth;
    expect(await step.getByText(command).evaluate(isWhole)).toBe(true);
    await expect.poll(async () => (await step.boundingBox())?.y).toBe(position?.y);
    await step.click();
    expect(await step.getByText(command).evaluate(isWhole)).toBe(false);
  });

  test("text selected in a list or code of a reply stays selected until the reply is complete", async () => {
    const lines = Array.from({ length: 200 }, (_, index) => `   Line ${index} takes a moment to write.`);
    await sendMessage(`say: Steps:\n1. Run this:\n   ~~~\n   Copy this.\n${lines.join("\n")}\n   ~~~`);
    const growing = code.getByRole("log").locator(".markdown li code").last();
    await growing.getByText("Line 1 ").waitFor();
    await growing.evaluate(({ firstChild: text }) => text && getSelection()?.setBaseAndExtent(text, 0, text, 10));
    await code.getByRole("button", { name: "Send" }).waitFor();
    expect(await code.evaluate(() => getSelection()?.toString())).toBe("Copy this.");
  });

  test("text selected in a running command's output stays selected while more arrives and when it ends", async () => {
    await sendMessage("run `echo Listening; until [ -e go-on ]; do sleep 0.1; done; echo Ready`");
    await clickButton("Allow once");
    await code
      .getByRole("log")
      .getByText("Listening", { exact: true })
      .dblclick({ position: { x: 30, y: 16 } });
    const selected = () => code.evaluate(() => getSelection()?.toString().trim());
    expect(await selected()).toBe("Listening");
    writeFileSync(join(folder, "go-on"), "");
    await code.getByRole("button", { name: "Send" }).waitFor();
    expect(await code.getByRole("log").locator("details pre").last().textContent()).toMatch(/^Listening\s+Ready/);
    expect(await selected()).toBe("Listening");
  });

  test("a message whose screen is left while it is sent arrives once, and what is typed meanwhile stays", async () => {
    const message = code.getByRole("textbox", { name: "Message" });
    const daemon = Number(daemonPid(desktop));
    process.kill(daemon, "SIGSTOP");
    await message.fill("say: Only once");
    await message.press("Enter");
    await clickButton("New chat in garden");
    await message.fill("say: A new chat");
    await message.press("Enter");
    await message.pressSequentially("its next message");
    await code.getByRole("button", { name: /^write/ }).click();
    await expect.poll(() => message.inputValue()).toBe("say: Only once");
    await message.pressSequentially("and more"); // The caret must already be at the end of the draft.
    process.kill(daemon, "SIGCONT");
    await expect.poll(() => message.inputValue()).toBe("and more");
    await waitForMessage("Only once");
    await code.getByRole("button", { name: "say: A new chat" }).click();
    await expect.poll(() => message.inputValue()).toBe("its next message");
    await code.getByRole("button", { name: /^write/ }).click();
  });

  test("the mode that was chosen for a new chat stays while the user looks at another one", async () => {
    const mode = code.getByRole("combobox", { name: "Mode", exact: true });
    await clickButton("New chat in garden");
    await mode.selectOption("Plan first");
    await code.getByRole("button", { name: /^write/ }).click();
    await code.getByRole("log").waitFor();
    await clickButton("New chat in garden");
    await expect.poll(() => mode.inputValue()).toBe("plan");
    await mode.selectOption("Ask first");
    await code.getByRole("button", { name: /^write/ }).click();
  });

  test("a chat pops out and docks back with what is typed, and no other frame can show the code page", async () => {
    const messageField = (place: Frame | Page) => place.getByRole("textbox", { name: "Message" });
    await messageField(code).fill("Typed in Orvane");
    const opened = page.context().waitForEvent("page");
    await code.getByRole("button", { name: "Open in a new window" }).dblclick();
    const popOut = await opened;
    await expect.poll(() => messageField(popOut).inputValue()).toBe("Typed in Orvane");
    expect(await popOut.goBack()).toBeNull(); // There is no earlier page.
    await sendMessage("say: From the side", popOut);
    await expect.poll(() => messageField(popOut).inputValue()).toBe("");
    await messageField(popOut).fill("Typed beside it");
    const windows = page.context().pages();
    expect(windows.filter((window) => window.url().startsWith(CODE_ORIGIN))).toEqual([popOut]);
    await clickButton("New chat in garden");
    await popOut
      .getByRole("button", { name: "Dock back" })
      .click()
      .catch(() => {}); // The click closes the window.
    await waitForMessage("From the side");
    await expect.poll(() => messageField(code).inputValue()).toBe("Typed beside it");
    await messageField(code).fill("");

    // Closing the window leaves the user in the chat that they have opened here meanwhile.
    const reopened = page.context().waitForEvent("page");
    await clickButton("Open in a new window");
    const closedPopOut = await reopened;
    await messageField(closedPopOut).waitFor();
    await code.getByText("This chat is in its own window").waitFor();
    await clickButton("New chat in garden");
    await messageField(code).fill("For another chat");
    await closedPopOut.close();
    await expect.poll(() => code.evaluate(() => window.orvaneHost.invoke("orvane:window:openPanes"))).toEqual([]);
    expect(await messageField(code).inputValue()).toBe("For another chat");
    await messageField(code).fill("");
    await code.getByRole("button", { name: /^write/ }).click();
    await waitForMessage("From the side");

    const refused = page.waitForEvent("requestfailed", (request) => request.url() === `${CODE_ORIGIN}/intruder`);
    await page.evaluate(
      (src) => void document.body.append(Object.assign(document.createElement("iframe"), { src })),
      `${CODE_ORIGIN}/intruder`,
    );
    await refused;
  });

  test("the mode switch tells when a chat waits and when it has finished", async () => {
    const modeSwitcher = (news: string) =>
      page.getByRole("button", { name: new RegExp(`^Orvane\\. Switch.*${news}$`) });
    await sendMessage("run `until [ -e ripe ]; do sleep 0.1; done`");
    await code.getByRole("button", { name: "Allow once" }).waitFor();
    await leaveCodeMode(page);
    await modeSwitcher("waits for you").waitFor();
    await chooseCodeMode(page);
    await clickButton("Allow once");
    await waitForMessage("Running");
    await leaveCodeMode(page);
    await modeSwitcher("Design").waitFor();
    writeFileSync(join(folder, "ripe"), "");
    await modeSwitcher("has news for you").waitFor();
    await chooseCodeMode(page);
    await leaveCodeMode(page);
    await modeSwitcher("Design").waitFor();
    await chooseCodeMode(page);
  });

  test("“Actual Size” also undoes the zoom that was set outside Code", async () => {
    const zoom = () => code.evaluate(() => devicePixelRatio * Number(document.documentElement.style.zoom || 1));
    const actualSize = await zoom();
    await leaveCodeMode(page);
    await page.keyboard.press("Control+=");
    await chooseCodeMode(page);
    await page.keyboard.press("Control+=");
    await expect.poll(zoom).toBeCloseTo(actualSize * 1.1 * 1.2 ** 0.5);
    await page.keyboard.press("Control+0");
    await expect.poll(zoom).toBeCloseTo(actualSize);
  });

  test("the view survives a reload of the main page, its own crash and the daemon's death", async () => {
    const pid = await startSleeper();
    await code.getByRole("textbox", { name: "Message" }).fill("a draft");
    await page.reload();
    code = await codeFrame(page);
    await waitForMessage("Running");
    await expect.poll(() => code.getByRole("textbox", { name: "Message" }).inputValue()).toBe("a draft");
    expect(await isCodeVisible(page)).toBe(true);

    // Find the new iframe through the browser, because Playwright drops the whole page when one of its frames crashes.
    const browser = await page.context().browser()!.newBrowserCDPSession();
    const frameId = async () =>
      (await browser.send("Target.getTargets")).targetInfos.find(({ url }) => url.startsWith(`${CODE_ORIGIN}/h/`))
        ?.targetId;
    const crashed = await frameId();
    (await page.context().newCDPSession(code)).send("Page.crash").catch(() => {}); // A crashed page cannot respond.
    await expect.poll(async () => (await frameId()) ?? crashed).not.toBe(crashed);
    await page.context().browser()!.close();
    page = await app.page();
    code = await codeFrame(page);
    await waitForMessage("Running");

    await leaveCodeMode(page);
    process.kill(Number(daemonPid(desktop)), "SIGKILL");
    await page.getByRole("button", { name: /^Orvane\. Switch.*has news for you$/ }).waitFor();
    await chooseCodeMode(page);
    await waitForMessage("The daemon ended during this turn");
    await expect.poll(() => isRunning(pid)).toBe(false);
  });

  test("the platform's return after an offline start does not interrupt the user in Code", async () => {
    const setFaults = (faults: object) =>
      fetch(new URL("/faults", platform.outbox), { method: "POST", body: JSON.stringify(faults) });
    const sessionStatus = () => page.evaluate(async () => (await fetch("/api/auth/session")).status);
    await setFaults({ drop: ["/v1/accounts", "/v1/projects"] });
    await page.reload();
    await page.getByText("Orvane is unreachable right now").waitFor();
    code = await codeFrame(page);
    await code.getByRole("textbox", { name: "Message" }).waitFor();
    await setFaults({});
    await expect.poll(sessionStatus).toBe(200);
    expect(code.isDetached()).toBe(false);
    expect(await code.getByText("Orvane is unreachable").count()).toBe(0);
    await leaveCodeMode(page);
    await chooseCodeMode(page);
    code = await codeFrame(page);
  });

  test("both pages share one session", async () => {
    const results = await code.evaluate(async () => {
      const { invoke } = window.orvaneHost;
      const refreshes = await Promise.all(
        [1, 2, 3, 4, 5].map(() => invoke<{ ok: boolean }>("orvane-host:session", "refresh")),
      );
      const foreign = { accessToken: "a", refreshToken: "b" };
      return [
        refreshes.every(({ ok }) => ok),
        await invoke("orvane:secrets:set", "orvane.session", foreign).catch(String),
      ];
    });
    expect(results).toEqual([true, "Error: Orvane did not take the sign-in"]);
  });

  test("“Open in Orvane IDE” shows a thread's messages and picks its bot", async () => {
    await code.getByRole("button", { name: /^Code\. Switch/ }).click();
    await expectAccessible(code);
    await code.getByRole("menuitemradio", { name: /^Orvane/ }).click();
    await makeBotSay(page, "Tulips in March");
    await page.locator("[data-sidebar-thread-row]").first().click({ button: "right" });
    await page.getByRole("menuitem", { name: "Open in Orvane IDE" }).click();
    await waitForMessage("Tulips in March");
    await expectAccessible(code);
    await expect.poll(codeSecrets).toHaveLength(2);
    const [project, session] = (await code.evaluate(() => location.pathname)).split("/").slice(2);
    link = `orvane-ide://open?project=${project}&session=${session}`;
  });

  test("“On this PC” opens the thread in Code", async () => {
    await code.getByRole("button", { name: /^write/ }).click();
    await waitForMessage("From the side");
    await code.getByRole("button", { name: /^Code\. Switch/ }).click();
    await code.getByRole("menuitemradio", { name: /^Orvane/ }).click();
    await page.getByRole("button", { name: "Carry this chat on with an engine on this PC" }).click();
    await waitForMessage("Tulips in March");
    await expect.poll(() => isCodeVisible(page)).toBe(true);
  });

  test("signing out in Code signs out both, revokes its token and holds a link until the next sign-in", async () => {
    const { key, apiUrl } = await code.evaluate(async () => {
      const { invoke } = window.orvaneHost;
      const { id } = await invoke<{ id: string }>("orvane:secrets:get", "orvane.project");
      return {
        ...(await invoke<{ key: string }>("orvane:secrets:get", `orvane.pat.${id}`)),
        ...(await invoke<{ apiUrl: string }>("orvane:app-info")),
      };
    });
    const tokenStatus = async () =>
      (await fetch(`${apiUrl}/projects`, { headers: { authorization: `Bearer ${key}` } })).status;
    expect(await tokenStatus()).toBe(200);
    await clickButton("Settings");
    await expectAccessible(code);
    await clickButton("Sign out");
    await page.getByLabel("Email").waitFor();
    await expect.poll(codeSecrets).toEqual([]);
    await expect.poll(tokenStatus).toBe(401);

    expect(await (await desktop.start(link)).ended).toBe(0);
    expect(await isCodeVisible(page)).toBe(false);
    await enterCode(page, platform.email, platform.outbox);
    await expect
      .poll(
        () =>
          page
            .frames()
            .at(-1)
            ?.getByRole("log")
            .textContent({ timeout: 1000 })
            .catch(() => ""),
        { timeout: 60_000 },
      )
      .toContain("Tulips in March");
    code = await codeFrame(page);
    expect(await isCodeVisible(page)).toBe(true);
  });

  test("quitting stops the daemon and its commands, and the chat and its unsent message are there after a restart", async () => {
    await code.getByRole("button", { name: /^write/ }).click();
    const pids = [await startSleeper(), daemonPid(desktop)];
    await code.getByRole("textbox", { name: "Message" }).fill("Tomorrow's task");
    // The key closes the window, sometimes before Playwright has acknowledged it.
    await page.keyboard.press("Control+Q").catch(() => {});
    await app.ended;
    expect(pids.filter(isRunning)).toEqual([]);

    await startApp();
    code = await codeFrame(page);
    await waitForMessage("From the side");
    expect(await code.getByRole("textbox", { name: "Message" }).inputValue()).toBe("Tomorrow's task");
    expect(await code.evaluate(() => window.orvaneHost.modes)).toEqual(["design"]);
    await clickButton("Settings");
    await code.getByRole("switch", { name: "Leave the daemon running" }).click();
    await code.getByRole("switch", { name: "Leave the daemon running", checked: true }).waitFor();
    app.quit();
    await app.ended;
  });

  test("a locked keyring is no sign-out: agents that were left running go on, and Code's keys stay", async () => {
    const before = [codeSecrets(), daemonPid(desktop)];
    const keyFile = join(desktop.home, "config/orvane/key");
    const key = readFileSync(keyFile);
    writeFileSync(keyFile, "keyring");
    await startApp();
    await page.getByLabel("Email").waitFor();
    app.quit();
    await app.ended;
    writeFileSync(keyFile, key);
    expect([codeSecrets(), daemonPid(desktop)]).toEqual(before);
  });

  test("a daemon that was left running ends with the app once that is switched off, and with a sign-out; a token cannot open Code", async () => {
    const pid = daemonPid(desktop);
    await startApp(link);
    code = await codeFrame(page);
    await clickButton("Settings");
    await code.getByRole("switch", { name: "Leave the daemon running", checked: true }).click();
    await code.getByRole("switch", { name: "Leave the daemon running", checked: false }).waitFor();
    const token = await code.evaluate(async () => {
      const { invoke } = window.orvaneHost;
      const { accessToken } = await invoke<{ accessToken: string }>("orvane:secrets:get", "orvane.session");
      const request = { method: "POST", path: "/accounts/tokens", token: accessToken, body: { name: "Laptop" } };
      return (await invoke<{ body: { token: string } }>("orvane:platform:request", request)).body.token;
    });
    expect(app.output()).toContain("[code] using the running daemon");
    app.quit();
    await app.ended;
    expect(isRunning(pid)).toBe(false);
    await startApp(link);
    code = await codeFrame(page);
    await expect.poll(() => daemonPid(desktop)).toBeDefined();
    const next = daemonPid(desktop);
    await expect.poll(() => code.evaluate(() => document.hasFocus())).toBe(true);
    await leaveCodeMode(page);
    await signOut(page, platform.email);
    await page.getByLabel("Email").waitFor();
    await expect.poll(codeSecrets).toEqual([]);
    await expect.poll(() => isRunning(next)).toBe(false);

    await page.goto(`${new URL(page.url()).origin}/pair#code=unknown`);
    await page.getByLabel("API key").fill(token);
    await page.getByRole("button", { name: "Connect" }).click();
    await page.getByRole("button", { name: /^Orvane\. Switch/ }).click();
    await page.getByRole("menuitemradio", { name: /^Code/ }).click();
    await page.getByText("You're signed in with an access key").waitFor();
    await expectAccessible(page);
    await page.getByRole("button", { name: "Back to Orvane" }).click();
    await page.getByText("Code isn't ready").waitFor({ state: "detached" });
  });
});
