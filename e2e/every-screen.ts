import type { Locator, Page } from "playwright-core";
import { closeSettings, openSettings } from "./app-settings";
import { botSettingsPanel, openBotSettings } from "./bot-settings";
import { codeFrame } from "./code";
import { computerPanel, openComputerPanel } from "./computer-panel";
import { callApi, makeBotSay } from "./conversation";
import type { DesignWindow } from "./design";

/**
 * Opens a screen, waits until it is visible, and closes it again. Each visit starts and ends at the chat with Juno, so
 * that it can run independently and repeatedly. Buttons are pressed with the keyboard, which takes half the time of
 * clicks, because those wait for animations.
 */
type Visit = (page: Page) => Promise<void>;

const GROUP = "Crew";
const ROOM = "studio";

const waitUntilVisible = (locator: Locator) => locator.first().waitFor();
const button = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: typeof name === "string" });

/** Every screen, panel, dialog and menu that a signed-in user can reach without changing anything. */
export const SCREENS: Readonly<Record<string, Visit>> = {
  "new bot": visitFromMenu("New or share", "New Project", "New Project"),
  "new room": visitFromMenu("New or share", "New room"),
  recipes: visitFromMenu("New or share", "Recipes"),
  "sidebar density": visitMenu("Choose sidebar density"),
  "active threads": visitMenu("Active Threads"),
  "bot menu": visitMenu("Actions for Juno"),
  "keyboard shortcuts": visitFromMenu("alex", /^Keyboard shortcuts/),
  about: visitFromMenu("alex", "About"),
  "connected apps": visitFromMenu("Tools", "Connected apps"),
  today: visitFullPage("Today", "Recent sessions"),
  responsibilities: visitFullPage("Responsibilities", "Goals"),
  deployments: visitFullPage("Deployments", "Nothing deployed yet"),
  marketplace: visitFullPage("Marketplace", "More marketplaces"),
  routines: visitRoutines,
  "command palette": visitByKey("Control+k"),
  "find in the conversation": async (page) => {
    await button(page, "Find in conversation").press("Enter");
    await page.getByRole("searchbox", { name: /^Find/ }).waitFor();
    await page.keyboard.press("Escape");
    await page.getByRole("searchbox", { name: /^Find/ }).waitFor({ state: "detached" });
  },
  "export of the conversation": visitMenu("Export conversation"),
  "thread switcher": visitMenu(/^All threads/),
  "model picker": visitMenu("Harbor · Orvane"),
  "place of the thread": visitMenu("Cloud"),
  "approval mode": visitMenu("Ask for approval for Orvane"),
  effort: visitMenu(/^Reasoning effort/),
  "bot settings": visitBotSettings,
  "app settings": visitAppSettings,
  "computer panel": visitComputerPanel,
  "group chat": visitGroup,
  "cloud room": visitRoom,
  "design mode": async (page) => {
    await switchMode(page, "Design");
    await waitUntilVisible(page.locator("[data-design-artboard]"));
    await switchMode(page, "Orvane");
  },
  "code mode": async (page) => {
    await switchMode(page, "Code");
    const code = await codeFrame(page);
    await code.getByRole("button", { name: /^Code\. Switch/ }).press("Enter");
    await code.getByRole("menuitemradio", { name: /^Orvane/ }).press("Enter");
    await page.getByRole("textbox", { name: "Message Juno" }).waitFor();
  },
};

/** Creates the data that the screens need in the window's account, and opens the chat with Juno. */
export async function prepareScreens({ page, openDesign }: Pick<DesignWindow, "page" | "openDesign">): Promise<void> {
  const { bots } = await callApi(page, "GET", "/api/bots");
  const memberIds = bots.map(({ id }) => id);
  await callApi(page, "POST", "/api/groups", { name: GROUP, memberIds, setup: {} });
  const [juno] = bots;
  await callApi(page, "POST", "/api/cloud-rooms/features", { botIds: [juno?.id] });
  await callApi(page, "POST", `/api/cloud-rooms/${juno?.id}`, { name: ROOM, mode: "room" });
  await openJuno(page);
  await makeBotSay(page, "Hello");
  await openDesign([{ id: "home", tree: { children: [{ type: "text", text: "Hello" }] } }]);
  await switchMode(page, "Orvane");
  await page.reload();
  await openJuno(page);
}

async function openJuno(page: Page): Promise<void> {
  await page.locator("[data-sidebar-bot-row]", { hasText: "Juno" }).first().press("Enter");
  await page.getByRole("textbox", { name: "Message Juno" }).waitFor();
}

async function switchMode(page: Page, mode: "Orvane" | "Design" | "Code"): Promise<void> {
  await button(page, /Switch between Orvane, Code and Design/).press("Enter");
  await page.getByRole("menuitemradio", { name: new RegExp(`^${mode}`) }).press("Enter");
}

/** Waits until a menu, popover or dialog is visible, and closes it with Escape. */
async function closeLayer(page: Page): Promise<void> {
  const layer = page.locator("[role=menu], [role=dialog]");
  await waitUntilVisible(layer);
  await page.keyboard.press("Escape");
  await layer.first().waitFor({ state: "detached" });
}

function visitMenu(opener: string | RegExp): Visit {
  return async (page) => {
    await button(page, opener).first().press("Enter");
    await closeLayer(page);
  };
}

function visitByKey(key: string): Visit {
  return async (page) => {
    await page.keyboard.press(key);
    await closeLayer(page);
  };
}

function visitFromMenu(opener: string, item: string | RegExp, title?: string): Visit {
  return async (page) => {
    await button(page, opener).press("Enter");
    await page.getByRole("menuitem", { name: item }).press("Enter");
    await page.getByRole("dialog", title ? { name: title } : {}).waitFor();
    await closeLayer(page);
  };
}

function visitFullPage(item: string, heading: string): Visit {
  return async (page) => {
    await button(page, "Tools").press("Enter");
    await page.getByRole("menuitem", { name: item }).press("Enter");
    await page.getByRole("heading", { name: heading }).waitFor();
    await button(page, "Back").press("Enter");
    await page.getByRole("textbox", { name: "Message Juno" }).waitFor();
  };
}

async function visitRoutines(page: Page): Promise<void> {
  await button(page, "Tools").press("Enter");
  await page.getByRole("menuitem", { name: "Automations" }).press("Enter");
  await page.getByRole("tab", { name: "Run logs" }).press("Enter");
  await page.getByRole("tab", { name: "Scheduled routines" }).press("Enter");
  await button(page, "New").press("Enter");
  await closeLayer(page);
  await button(page, "Back").press("Enter");
  await page.getByRole("textbox", { name: "Message Juno" }).waitFor();
}

async function visitAppSettings(page: Page): Promise<void> {
  const settings = await openSettings(page);
  const sections = settings.getByRole("navigation").getByRole("button");
  await waitUntilVisible(sections);
  for (const section of await sections.all()) await section.press("Enter");
  await closeSettings(page);
}

async function visitBotSettings(page: Page): Promise<void> {
  await openBotSettings(page, "Model");
  const panel = botSettingsPanel(page);
  const headers = panel.locator("[data-bot-settings-section] button[aria-expanded]");
  // Count the headers in each iteration, because opening a section can add or remove others.
  for (let index = 0; index < (await headers.count()); index++) await headers.nth(index).press("Enter");
  await panel
    .getByRole("button", { name: /^Close/ })
    .first()
    .press("Enter");
  await panel.waitFor({ state: "detached" });
}

async function visitComputerPanel(page: Page): Promise<void> {
  for (const tab of ["Computer", "Live", "Terminal"] as const) await openComputerPanel(page, tab);
  await button(page, "Bot's computer").press("Enter");
  await computerPanel(page).waitFor({ state: "detached" });
}

async function visitGroup(page: Page): Promise<void> {
  await page
    .getByRole("complementary")
    .getByRole("button", { name: new RegExp(`${GROUP} `) })
    .first()
    .press("Enter");
  await page.getByRole("heading", { level: 1, name: GROUP }).waitFor();
  await openJuno(page);
}

async function visitRoom(page: Page): Promise<void> {
  await page
    .getByRole("region", { name: "Rooms" })
    .getByRole("button", { name: new RegExp(`${ROOM}\\b`) })
    .first()
    .press("Enter");
  await page.getByRole("combobox", { name: /^Message #/ }).waitFor();
  await button(page, "Room options").press("Enter");
  await closeLayer(page);
  await openJuno(page);
}
