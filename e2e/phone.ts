import type { Locator, Page } from "playwright-core";

/** Returns the phone's visible screen. The other screens remain in the DOM. */
export function phoneScreen(page: Page): Locator {
  return page.locator("[data-phone-screen=current]");
}

export function phoneTab(page: Page, name: string): Locator {
  return page.getByRole("navigation", { name: "Bots and navigation" }).getByRole("button", { name });
}

/**
 * Opens a bot's current thread from the home screen, or a new one if the bot has none. If the window has just become
 * narrow, the conversation is still visible and stays open.
 */
export async function openPhoneChat(page: Page, name: string): Promise<void> {
  const field = phoneScreen(page).getByRole("textbox", { name: `Message ${name}` });
  const row = phoneScreen(page).getByRole("button", { name, exact: true });
  await field.or(row).first().waitFor();
  if (await field.isVisible()) return;
  await row.click();
  const thread = phoneScreen(page).getByRole("listitem").locator("[aria-current]");
  await thread.or(page.getByText("No threads yet")).waitFor();
  const start = phoneScreen(page).getByRole("button", { name: "New thread" }).first();
  await ((await thread.isVisible()) ? thread : start).click();
  await field.waitFor();
}

/** Goes one screen back with the header's button. */
export async function goBack(page: Page): Promise<void> {
  await phoneScreen(page).getByRole("button", { name: "Back", exact: true }).click();
}
