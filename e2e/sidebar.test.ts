import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { openBotSettings } from "./bot-settings";
import { callApi } from "./conversation";
import { restingBox } from "./resting-box";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  // Tall enough that the tip below the list does not cover a row.
  await page.setViewportSize({ width: 1100, height: 900 });
  const others = await bots();
  for (const name of ["Ada", "Ben", "Cleo"]) {
    const { id } = (await callApi(page, "POST", "/api/bots", { name })).bot;
    for (const title of ["Hinges", "Paint"]) {
      const { threadId } = (await callApi(page, "POST", `/api/bots/${id}/tasks`)).bot;
      await callApi(page, "PATCH", `/api/bots/${id}/tasks/${threadId}`, { title: `${title} ${name}` });
    }
  }
  for (const { id } of others) await callApi(page, "DELETE", `/api/bots/${id}`);
  await row("Ada").click(); // Makes a reload open this bot.
});
afterEach(() => app.setFaults({}));
afterAll(() => app?.stop());

const bots = async () => (await callApi(page, "GET", "/api/bots")).bots;
const sidebar = () => page.locator("[data-sidebar]");
const row = (name: string) => sidebar().locator("[data-sidebar-bot-row]", { hasText: name });
const folder = (name: string) => sidebar().locator("[data-sidebar-folder-row]", { hasText: name });
const section = (name: string) => sidebar().getByRole("region", { name, exact: true });
const sectionHeader = (name: string) => section(name).locator("[aria-keyshortcuts]");
const button = (name: string) => page.getByRole("button", { name, exact: true });

const focusedElement = () =>
  page.evaluate(() => {
    const element = document.activeElement;
    // biome-ignore lint/performance/useDomNodeTextContent: only innerText separates the lines of a row
    return element instanceof HTMLElement ? (element.ariaLabel ?? element.innerText.split("\n")[0]) : undefined;
  });

/** Waits until the backend has these fields: the UI updates at once, but saving is debounced. */
async function waitUntilSaved(wanted: Partial<Bot>): Promise<void> {
  await expect.poll(bots).toContainEqual(expect.objectContaining(wanted));
}

async function expandThreads(name: string): Promise<void> {
  const fold = sidebar().getByRole("button", { name: new RegExp(`^(Expand|Collapse) ${name} threads$`) });
  if ((await fold.getAttribute("aria-expanded")) === "false") await fold.press("Enter");
}

async function reload(): Promise<void> {
  await page.reload();
  await sidebar().locator("[data-sidebar-bot-row]").first().waitFor();
}

async function chooseMenuItem(menu: string, item: string): Promise<void> {
  await button(menu).press("Enter");
  await page.getByRole("menu").getByText(item, { exact: true }).click();
}

async function drag(what: Locator, onto: Locator, place: "before" | "after"): Promise<void> {
  const { height } = await restingBox(onto);
  await what.dragTo(onto, { targetPosition: { x: 60, y: place === "before" ? 2 : height - 2 } });
}

/** The sidebar's team headers, bots, folders and threads, in display order. */
async function readOutline(): Promise<readonly string[]> {
  const rows = ["aria-keyshortcuts", "data-sidebar-bot-row", "data-sidebar-folder-row", "data-sidebar-thread-row"];
  const texts = await sidebar()
    .locator(rows.map((name) => `[${name}]`).join())
    .allInnerTexts();
  return texts.map((text) => text.split("\n")[0] ?? "");
}

test("names, teams, folders and their order can be edited in place and persist across a reload", async () => {
  await row("Ada").getByText("Ada", { exact: true }).dblclick();
  await page.keyboard.type("Ada L.");
  await page.keyboard.press("Enter");
  for (const [name, team] of [
    ["Ben", "Garden"],
    ["Cleo", "Kitchen"],
  ] as const) {
    await chooseMenuItem(`Actions for ${name}`, "Move to team");
    await page.getByLabel("New team").fill(team);
    await page.keyboard.press("Enter");
    await section(team).waitFor();
    await expect.poll(focusedElement).toBe(name);
    await waitUntilSaved({ name, section: team });
  }
  await sectionHeader("Kitchen").press("Alt+ArrowUp");
  await sectionHeader("Garden").hover();
  await drag(section("Garden").locator("[draggable=true]"), section("Bots"), "before");
  await sectionHeader("Kitchen").click();

  for (const name of ["Trips", "Taxes", "Tea"]) {
    await chooseMenuItem("Actions for Ada L.", "New folder");
    await page.getByLabel("Folder name").fill(name);
    await expectAccessible(page);
    await page.keyboard.press("Enter");
    await folder(name).waitFor();
  }
  await chooseMenuItem("Actions for Paint Ada", "Taxes");
  await chooseMenuItem("Actions for Hinges Ada", "Rename thread");
  await page.getByRole("textbox", { name: "Rename thread" }).and(page.locator(":focus")).waitFor();
  await page.keyboard.type("Door hinges");
  await page.keyboard.press("Enter");
  await expect.poll(focusedElement).toBe("Door hinges");
  await chooseMenuItem("Actions for Taxes folder", "Move folder up");
  await sidebar().getByText("Folder order saved").waitFor({ state: "attached" });
  await drag(folder("Tea"), folder("Taxes"), "before");
  await expectAccessible(page);

  const expected = ["Garden", "Ben", "Bots", "Ada L.", "Tea", "Taxes", "Paint Ada", "Trips", "Door hinges", "Kitchen"];
  await expect.poll(readOutline).toEqual(expected);
  await waitUntilSaved({
    name: "Ada L.",
    projects: ["Tea", "Taxes", "Trips"].map((name) => expect.objectContaining({ name })),
    tasks: expect.arrayContaining([expect.objectContaining({ title: "Door hinges" })]),
  });
  await reload();
  await expect.poll(readOutline).toEqual(expected);
});

test("a folder is marked as read with the threads that a search hides, and its dialog locks while saving", async () => {
  const findAda = async () => (await bots()).find(({ name }) => name === "Ada L.");
  const { id, projects = [] } = (await findAda()) ?? {};
  const projectId = projects.find(({ name }) => name === "Taxes")?.id;
  const { threadId } = (await callApi(page, "POST", `/api/bots/${id}/tasks`, { projectId })).bot;
  await row("Ben").click();
  await callApi(page, "PATCH", `/api/bots/${id}/tasks/${threadId}`, { title: "Receipts", unread: true });
  const search = sidebar().getByRole("searchbox");
  await search.fill("Paint");
  await chooseMenuItem("Actions for Taxes folder", "Mark folder as read");
  await sidebar().getByText("Folder marked as read").waitFor({ state: "attached" });
  await expect.poll(async () => (await findAda())?.tasks.filter(({ unread }) => unread)).toEqual([]);

  await chooseMenuItem("Actions for Taxes folder", "Folder settings");
  await button("Choose folder icon").click();
  const isLocked = await page.getByLabel("Custom emoji").evaluate(async (field: HTMLInputElement) => {
    field.form?.requestSubmit();
    await Promise.resolve(); // React has rendered, and the request is still pending.
    return field.matches(":disabled");
  });
  expect(isLocked).toBe(true);
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await search.fill("");
  await callApi(page, "DELETE", `/api/bots/${id}/tasks/${threadId}`);
  await row("Ada L.").click();
});

test("in a short window, the tip and the footer leave the room to the bots", async () => {
  const wide = page.viewportSize() ?? { width: 1100, height: 900 };
  const list = sidebar().locator(".overflow-y-auto", { has: page.locator("[data-sidebar-bot-row]") });
  for (const size of [
    { width: 768, height: 430 }, // A laptop at 200% zoom.
    { width: 844, height: 390 }, // A phone in landscape orientation.
  ]) {
    await page.setViewportSize(size);
    await expect.poll(async () => (await restingBox(list)).height).toBeGreaterThan(size.height / 2);
  }
  await expectAccessible(page);
  await page.setViewportSize(wide);
});

test("with a list much longer than the window, the icons beside an open panel are in view", async () => {
  const wide = page.viewportSize() ?? { width: 1100, height: 900 };
  await page.setViewportSize({ width: 1100, height: 300 });
  const create = (_: unknown, index: number) => callApi(page, "POST", "/api/bots", { name: `Extra ${index}` });
  const extra = await Promise.all(Array.from({ length: 20 }, create));
  await row("Extra 19").waitFor();
  await openBotSettings(page, "Identity");
  const tiles = sidebar().locator("[data-sidebar-bot-row]");
  await expect.poll(async () => (await restingBox(tiles.first())).x).toBeLessThan(20);
  await button("Close settings").click();
  for (const { bot } of extra) await callApi(page, "DELETE", `/api/bots/${bot.id}`);
  await page.setViewportSize(wide);
});

test("a shortcut with Space works while a row has the focus", async () => {
  await row("Ada L.").press("Control+Alt+Space");
  await page.getByRole("dialog").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

test("an empty team, an unread mark and an archived thread persist across a reload", async () => {
  await chooseMenuItem("Actions for Ben", "Move to team");
  await page.getByRole("menuitem", { name: "Move to General" }).click();
  await chooseMenuItem("Actions for Ben", "Mark as Unread");
  await chooseMenuItem("Actions for Paint Ada", "Archive");
  const left = async () => {
    await button("Add bots to Garden").waitFor();
    await row("Ben").locator("..").getByRole("img", { name: "Unread threads" }).waitFor();
    await sidebar().getByText("Archived (1)").waitFor();
  };
  await left();
  await expect.poll(async () => (await bots()).some(({ section }) => section === "Garden")).toBe(false);
  await waitUntilSaved({ name: "Ben", tasks: expect.arrayContaining([expect.objectContaining({ unread: true })]) });
  const archived = expect.objectContaining({ title: "Paint Ada", archivedAt: expect.any(Number) });
  await waitUntilSaved({ name: "Ada L.", tasks: expect.arrayContaining([archived]) });
  await reload();
  await left();
});

test("deleting a folder or team keeps its threads and bots, and the focus stays in the list", async () => {
  await chooseMenuItem("Actions for Door hinges", "Trips");
  await chooseMenuItem("Actions for Trips folder", "Folder settings");
  await button("Delete folder…").press("Enter");
  await expect.poll(focusedElement).toBe("Cancel");
  await button("Delete folder, keep threads").press("Enter");
  await expect.poll(focusedElement).toBe("Ada L.");
  await chooseMenuItem("Kitchen options", "Delete section");
  await expect.poll(focusedElement).toBe("Bots and navigation");
  const involved = new Set(["Door hinges", "Cleo", "Trips", "Kitchen"]);
  await expect
    .poll(async () => (await readOutline()).filter((name) => involved.has(name)).sort())
    .toEqual(["Cleo", "Door hinges"]);
});

test("a double click renames the clicked thread, even though the first click moves it up the list", async () => {
  await expandThreads("Cleo");
  const threads = sidebar().getByRole("list", { name: "Cleo threads" }).locator("[data-sidebar-thread-row]");
  await threads.getByText("Hinges Cleo").hover();
  await page.mouse.down();
  await page.mouse.up();
  await expect.poll(() => threads.allInnerTexts()).toEqual(["Hinges Cleo", "Paint Cleo"]);
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  expect(await page.getByRole("textbox", { name: "Rename thread" }).inputValue()).toBe("Hinges Cleo");
  await page.keyboard.press("Escape");
  await button("Collapse Cleo threads").press("Enter");
});

test("an archived bot is restored by Undo, or later with its threads", async () => {
  await chooseMenuItem("Actions for Ben", "Archive");
  await button("Archive").click();
  await button("Undo").click();
  await page.getByText("Ben restored").waitFor();
  await row("Ben").waitFor();

  await chooseMenuItem("Actions for Ben", "Archive");
  await button("Archive").click();
  await row("Ben").waitFor({ state: "detached" });
  await waitUntilSaved({ name: "Ben", hidden: true });
  await reload();
  expect(await row("Ben").count()).toBe(0);
  await button("New or share").click();
  await page.getByRole("menuitem", { name: "Archived bots" }).click();
  await expectAccessible(page);
  await button("Restore").click();
  await expandThreads("Ben");
  await sidebar().getByText("Hinges Ben").waitFor();
});

test("a rename that the platform rejects shows an error and is reverted", async () => {
  const [ben] = (await bots()).filter(({ name }) => name === "Ben");
  await app.setFaults({ refuse: { [`/v1/projects/${ben?.id}`]: 409 } });
  await row("Ben").getByText("Ben", { exact: true }).dblclick();
  await page.keyboard.type("Benjamin");
  await page.keyboard.press("Enter");
  await page.getByText("Refused on purpose").waitFor();
  await row("Ben").getByText("Ben", { exact: true }).waitFor();
});

test("menus and dialogs open by keyboard, stay inside the window and restore the focus", async () => {
  await row("Cleo").click();
  const openers = sidebar().locator("button[aria-haspopup]");
  const names = await openers.evaluateAll((all) => all.map(({ ariaLabel }) => ariaLabel ?? ""));
  expect(names).toContain("Actions for Ben");
  for (const name of names) {
    const opener = sidebar().getByRole("button", { name, exact: true });
    await opener.press("Enter");
    const layer = page.getByRole("menu").or(page.getByRole("dialog"));
    const measurePlace = () =>
      layer.evaluate((element) => {
        const { left, top, right, bottom } = element.getBoundingClientRect();
        const isInside = left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight;
        return { isInside, hasFocus: element.contains(document.activeElement) };
      });
    await expect.poll(measurePlace, { message: name }).toEqual({ isInside: true, hasFocus: true });
    await expectAccessible(page);
    await page.keyboard.press("Escape");
    await layer.waitFor({ state: "detached" });
    await expect.poll(focusedElement).toBe(name);
  }
  await chooseMenuItem("Actions for Ben", "Archive");
  await page.keyboard.press("Escape");
  await expect.poll(focusedElement).toBe("Actions for Ben");
  await button("Actions for Ben").click();
  await button("Actions for Ben").click();
  await page.getByRole("menu").waitFor({ state: "detached" });
  await chooseMenuItem("Actions for Ben", "Archive");
  await button("Archive").click();
  await row("Ben").waitFor({ state: "detached" });
  await expect.poll(focusedElement).toBe("Bots"); // The header of the section with the archived bot.
});
