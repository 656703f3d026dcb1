import type { Locator, Page } from "playwright-core";

export function botSettingsPanel(page: Page): Locator {
  return page.locator("[data-bot-settings]");
}

/**
 * Opens a section of the selected bot's settings by its label, and returns it. Needs the desktop layout if the panel is
 * closed.
 */
export async function openBotSettings(page: Page, label: string): Promise<Locator> {
  const panel = botSettingsPanel(page);
  if (!(await panel.isVisible())) await page.getByRole("heading", { level: 1 }).getByRole("button").first().click();
  const header = page.getByRole("button", { name: label, exact: true }).and(page.locator("[aria-expanded]"));
  const section = panel.locator("[data-bot-settings-section]", { has: header });
  if ((await section.locator(header).getAttribute("aria-expanded")) === "false") await section.locator(header).click();
  return section;
}
