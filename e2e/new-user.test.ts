import { mkdirSync, mkdtempSync, readdirSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { enterFirstCode } from "./app";
import { openSettings } from "./app-settings";
import { codeFrame, platformOf } from "./code";
import { computerPanel, openComputerPanel } from "./computer-panel";
import { createBotInDialog, expectReply, messageText, sendMessage, waitUntilIdle } from "./conversation";
import { answerDialog, answerSaveDialog, designFiles } from "./design";
import { drag, layer, pointOnBoard } from "./design-canvas";
import { type Desktop, type DesktopApp, openDesktop, pressInDialog } from "./desktop";
import { canShowWindows } from "./display";
import { canSpeak, speakInto, waitUntilHeard, watchMicrophone } from "./speech";

const PINK = "#ef77a8";

/** A stored bot, group chat or routine. */
interface NamedRecord {
  readonly name: string;
  readonly enabled?: boolean;
  readonly tasks?: readonly { readonly title: string }[];
}

/**
 * The actions of a new user in one run of the app. The features' own tests check the details; this one checks that they
 * work together.
 */
describe.skipIf(!canShowWindows || process.platform !== "linux")("a new user", () => {
  const microphone = join(mkdtempSync(join(tmpdir(), "orvane-speech-")), "microphone.wav");
  const errors: string[] = [];
  let desktop: Desktop;
  let app: DesktopApp;
  let page: Page;
  let hasFailed = false;

  /** Defines a step. The steps depend on each other, so those after a failed one are skipped. */
  const testStep = (title: string, run: () => Promise<void>) =>
    test(title, async ({ skip }) => {
      skip(hasFailed, "an earlier step has failed");
      hasFailed = true;
      await run();
      hasFailed = false;
    });

  async function openAsNewUser(): Promise<void> {
    app = await desktop.start();
    page = await app.page();
    page.on("console", (line) => line.type() === "error" && errors.push(line.text()));
    page.on("pageerror", (error) => errors.push(String(error)));
  }

  const button = (name: string, place: Page | Locator = page) => place.getByRole("button", { name, exact: true });
  const botRow = (name: string) => page.locator("[data-sidebar-bot-row]").filter({ hasText: name });
  const dialog = (name: string) => page.getByRole("dialog", { name, exact: true });

  async function openBot(name: string): Promise<void> {
    await botRow(name).click();
    await page.getByRole("textbox", { name: `Message ${name}` }).waitFor();
  }

  async function openTool(name: string): Promise<void> {
    await button("Tools").click();
    await page.getByRole("menuitem", { name }).click();
  }

  const allowRequest = (question: string) =>
    button("Allow once", page.getByRole("region", { name: "Pending approval" }).filter({ hasText: question })).click();

  beforeAll(async () => {
    if (canSpeak) speakInto(microphone, "show me what's on your computer");
    desktop = await openDesktop(undefined, canSpeak ? microphone : undefined);
    mkdirSync(join(desktop.home, "Downloads"));
    await openAsNewUser();
  });
  afterAll(() => desktop?.stop());

  testStep("signs in, and the welcome sets up the first bot", async () => {
    const { email, outbox } = await platformOf(app);
    await enterFirstCode(page, email, outbox);
    const welcome = dialog("Welcome tour");
    await welcome.getByLabel("Your name").fill("Ada");
    await button("Continue", welcome).click();
    await welcome.getByRole("tab", { name: "Set it and forget it" }).click();
    await button("Continue", welcome).click();
    await welcome.getByRole("heading", { name: "Your phone" }).waitFor();
    await button("Continue", welcome).click();
    await welcome.getByLabel("One standing instruction").fill("Keep it short.");
    await button("Continue", welcome).click();
    await button("Writing", welcome).click();
    await button("Continue", welcome).click();
    await button("Looks right — let's go", welcome).click();
    await welcome.waitFor({ state: "detached" });
  });

  testStep("takes the tour, which waits while another dialog is open", async () => {
    const card = page.locator("[data-tour-card]");
    await card.getByText("Step 1 of 9").waitFor();
    await page.keyboard.press("ControlOrMeta+k");
    await dialog("Command palette").waitFor();
    await card.waitFor({ state: "detached" });
    await page.keyboard.press("Escape");
    for (let number = 1; number <= 9; number++) {
      await card.getByText(`Step ${number} of 9`).waitFor();
      await button("Next", card).click();
    }
    await button("Finish", card).click();
    await card.waitFor({ state: "detached" });
  });

  testStep("creates a bot from a template, and gives it a skill and an app", async () => {
    await createBotInDialog(page, "Researcher");
    await page.getByRole("textbox", { name: "Message Scout" }).waitFor();

    await openTool("Marketplace");
    await button("Add to bot: Weekly review").click();
    await button("Add to bot", dialog("Add Weekly review to a bot")).click();
    await page.getByRole("log").getByText("I added Weekly review.").waitFor();
    await waitUntilIdle(page);

    await openTool("Connected apps");
    const notion = dialog("Plugins")
      .getByRole("listitem")
      .filter({ has: page.getByRole("heading", { name: "Notion", exact: true }) });
    await button("Connect", notion).click();
    await page.keyboard.type("work");
    await page.keyboard.press("Enter");
    const findLink = () => /^http.*\/connect\/.*$/m.exec(desktop.openedAddresses())?.[0];
    await expect.poll(findLink).toBeDefined();
    const link = new URL(findLink() ?? "");
    await fetch(link, { method: "POST", headers: { origin: link.origin }, body: new URLSearchParams() });
    await notion.getByText("work · Scout").waitFor();
    await button("Close plugins").click();
  });

  testStep("watches a turn live, answers its requests and looks at its file", async () => {
    await sendMessage(page, 'think for 12 seconds\nwrite `plan.md`: # Tea plan\nuse "Notion": add "Buy tea"');
    await page.getByRole("button", { name: /^Watch/ }).click();
    const desktopView = page.getByTestId("live-portal");
    await desktopView.getByText("Thinking…").waitFor();
    // The tip about the first permission request must not cover its buttons.
    await page.locator("[data-tour-card]").getByText("Allow or deny").waitFor();
    await allowRequest("Change a file?");
    await button("Got it", page.locator("[data-tour-card]")).click();
    await desktopView.getByRole("region", { name: "Code window" }).getByText("Tea plan", { exact: true }).waitFor();
    await allowRequest("Add note in Notion?");
    await page.getByRole("log").getByText("Notion holds these notes").waitFor();
    await waitUntilIdle(page);

    const panel = await openComputerPanel(page);
    await panel.getByRole("button", { name: "plan.md" }).click();
    await panel.getByText("Tea plan", { exact: true }).waitFor();
    await button("Close", computerPanel(page)).click();
  });

  testStep("schedules a routine, which runs by itself during a group chat", async () => {
    await openTool("Automations");
    await button("New").click();
    await page.getByRole("menuitem", { name: /^Scheduled task/ }).click();
    await page.getByLabel("Assign a bot").selectOption("Milo");
    await button("More options").click();
    const editor = dialog("Create calendar event");
    await editor.getByLabel("Add title").fill("Tea time");
    await editor.getByLabel("Repeat", { exact: true }).selectOption("Custom cron (advanced)");
    await editor.getByLabel("Cron expression").fill("* * * * *");
    await editor.getByLabel("Add instructions for the bot").fill("say: Tea is ready");
    await button("Schedule routine", editor).click();
    await editor.waitFor({ state: "detached" });
    await button("Back").click();

    await button("New or share").click();
    await page.getByRole("menuitem", { name: "New group chat" }).click();
    await page.getByPlaceholder("Group chat name").fill("Launch");
    for (const name of ["Scout", "Juno", "Milo"]) await page.getByRole("checkbox", { name }).click();
    await button("Create group chat · 3 bots").click();
    await button("Save & continue").click();
    await sendMessage(page, "say: Ready for launch");
    await expect.poll(() => messageText(page, "Ready for launch").count()).toBe(3);

    await openTool("Automations");
    await page.getByRole("tab", { name: /^Run logs/ }).click();
    await button("Open Tea time run: Completed").first().click({ timeout: 200_000 });
    await button("Open thread", page.getByRole("dialog")).click();
    await messageText(page, "Tea is ready").first().waitFor(); // The routine runs every minute.

    await openTool("Automations");
    await page.getByRole("tab", { name: "Scheduled routines" }).click();
    await page.getByRole("radio", { name: "List" }).click();
    await page.getByRole("button", { name: /^Tea time/ }).click();
    await button("Pause routine").click();
    await button("Resume routine").waitFor();
    await page.keyboard.press("Escape");
    await button("Back").click();
  });

  testStep("sends a voice message", async () => {
    if (!canSpeak) return;
    await openBot("Scout");
    await watchMicrophone(page);
    const length = speakInto(microphone, "show me what's on your computer");
    await button("Record a voice message").click();
    await waitUntilHeard(page, length);
    await button("Send voice message").click();
    await messageText(page, "🎤 show me what's on your computer").waitFor();
    await page.getByRole("log").getByText("my workspace").waitFor();
    await waitUntilIdle(page);
  });

  testStep("lets the bot work in a folder of this computer", async () => {
    const folder = join(desktop.home, "garden");
    mkdirSync(folder);
    await openBot("Scout");
    await button("Cloud", page.locator("[data-tour=composer]")).click();
    await page.getByRole("menuitemradio", { name: /^This PC/ }).click();
    await button("Connect", page.getByRole("alertdialog")).click();
    const chooser = await app.dialog();
    await chooser.getByLabel("Folder", { exact: true }).fill(folder);
    await pressInDialog(chooser, "Share this folder");
    await page.locator("[data-thread-location]").getByText("garden").waitFor();
    await expectReply(page, "write `beds.txt`: Sow beans", "I wrote beds.txt");
    expect(readFileSync(join(folder, "beds.txt"), "utf8")).toBe("Sow beans");
  });

  testStep("draws a design, has the agent change it, exports it and opens it in Code", async () => {
    const files = designFiles(join(desktop.home, "poster"));
    await page.getByRole("button", { name: /^Orvane\. Switch/ }).click();
    await page.getByRole("menuitemradio", { name: /^Design/ }).click();
    await button("Choose a folder").click();
    await answerDialog(app, files.folder);
    await page.getByText("Prompt the agent to design this").waitFor();
    const [{ id: board = "", name = "" } = {}] = files.readManifest().pages[0]?.artboards ?? [];
    await page.keyboard.press("r");
    await drag(page, await pointOnBoard(page, 300, 300, board), { x: 120, y: 80 });
    await page.getByRole("treeitem", { name: "Rectangle", exact: true }).waitFor();

    const agent = page.getByRole("region", { name: "Design agent" });
    await agent.getByPlaceholder("Ask the agent").fill(`set background-color of it to ${PINK}`);
    await page.keyboard.press("Enter");
    await button("Keep", agent).waitFor();
    await agent.getByRole("button", { name: /^Show .*Rectangle/ }).click();
    const drawnRectangle = () => files.readBoard(board).children?.find((child) => child.name === "Rectangle");
    expect(drawnRectangle()?.style["background-color"]).toBe(PINK);
    await layer(page, drawnRectangle()?.id ?? "", board).click(); // Fails if the agent's panel covers the layer.
    await button("Keep all").click();

    await page.getByRole("treeitem", { name, exact: true }).click();
    await button(`Export ${name}`).click();
    const exported = await answerSaveDialog({ app, desktop });
    await page
      .getByRole("status")
      .filter({ hasText: `Exported ${name} as PNG` })
      .waitFor();
    expect(readFileSync(exported).subarray(1, 4).toString()).toBe("PNG");

    await button("Open in Orvane Code", agent).click();
    const code = await codeFrame(page);
    await code.getByRole("log").getByText(`set background-color of it to ${PINK}`).waitFor();
    await code.getByRole("button", { name: /^Code/ }).first().click();
    await code.getByRole("menuitemradio", { name: /^Orvane/ }).click();
  });

  testStep("changes the language while a command runs", async () => {
    await openBot("Juno");
    await sendMessage(page, "run `sleep 900`");
    await allowRequest("Run a command?");
    await openSettings(page, "General");
    await page.locator("select", { has: page.locator("option[value=ja]") }).selectOption({ value: "de" });
    await dialog("Einstellungen").waitFor();
    await page.keyboard.press("Escape");
    await page.getByRole("textbox", { name: "Nachricht an Juno" }).waitFor();
    await stopInGerman().waitFor();
  });

  testStep("resizes the window", async () => {
    const session = await page.context().newCDPSession(page);
    const { windowId } = await session.send("Browser.getWindowForTarget");
    await session.send("Browser.setWindowBounds", { windowId, bounds: { width: 1200, height: 820 } });
    await expect.poll(() => page.evaluate(() => [innerWidth, innerHeight])).toEqual([1200, 820]);
  });

  testStep("quits while the command runs, and finds everything as it was at the next start", async () => {
    const before = await readStoredData();
    await expect.poll(() => [...processesOf(desktop.home).values()]).toContain("sleep 900");
    const processes = processesOf(desktop.home);
    await page.evaluate(() => void window.vyr?.windowControls?.close());
    expect(await app.ended).toBe(0);
    const isRunning = ([pid, command]: readonly [string, string]) => commandOf(pid) === command;
    await expect.poll(() => [...processes, ...processesOf(desktop.home)].filter(isRunning)).toEqual([]);

    await openAsNewUser();
    await page.getByRole("textbox", { name: "Nachricht an Juno" }).waitFor();
    await stopInGerman().waitFor({ state: "detached" });
    await expect.poll(readStoredData).toEqual(before);
    await botRow("Scout").click();
    await page.getByRole("log").getByText("I wrote beds.txt").waitFor();
    await page.getByRole("button", { name: /^Orvane\./ }).click();
    await page.getByRole("menuitemradio", { name: /^Design/ }).click();
    await page.getByRole("treeitem", { name: "Rectangle", exact: true }).waitFor();
    expect([...errors, ...loggedErrors()]).toEqual([]);
  });

  const stopInGerman = () => page.getByRole("button", { name: "Diesen Zug stoppen" }).last();

  /** Reads all data that must survive a restart. */
  function readStoredData() {
    return page.evaluate(async () => {
      const fetchJson = async (path: string) => (await fetch(path)).json();
      const paths = ["/api/bots", "/api/groups", "/api/routines", "/api/config"];
      const [{ bots }, { groups }, { routines }, { language }] = await Promise.all(paths.map(fetchJson));
      const describeList = (list: readonly NamedRecord[]) =>
        list.map(({ name, enabled, tasks }) => ({ name, enabled, threads: tasks?.map(({ title }) => title) }));
      return {
        lists: [bots, groups, routines].map(describeList),
        language,
        size: [innerWidth, innerHeight],
      };
    });
  }

  /** Returns the errors that the page has logged, including those from before the test connected. */
  function loggedErrors(): readonly string[] {
    const log = readFileSync(join(desktop.data, "logs", "renderer.log"), "utf8");
    return log.split("\n").filter((line) => line.includes("[renderer:error]"));
  }
});

/**
 * Returns the processes whose environment or arguments contain this home folder, and all their descendants, as command
 * lines by process id.
 */
function processesOf(home: string): ReadonlyMap<string, string> {
  const all = readdirSync("/proc").filter((name) => /^\d+$/.test(name));
  const parents = new Map(all.map((pid) => [pid, /\) \S (\d+)/.exec(readProcess(pid, "stat"))?.[1] ?? "0"]));
  const isOfHome = (pid = "0"): boolean =>
    parents.has(pid) &&
    (`${readProcess(pid, "environ")} ${commandOf(pid)}`.includes(home) || isOfHome(parents.get(pid)));
  const commands = all.filter(isOfHome).map((pid) => [pid, commandOf(pid)] as const);
  return new Map(commands.filter(([, command]) => command !== "")); // A process that has ended has no command line.
}

function commandOf(pid: string): string {
  return readProcess(pid, "cmdline").replaceAll("\0", " ").trim();
}

/** Reads a file of a process; "" if the process has ended or belongs to another user. */
function readProcess(pid: string, file: string): string {
  try {
    return readFileSync(`/proc/${pid}/${file}`, "utf8");
  } catch {
    return "";
  }
}
