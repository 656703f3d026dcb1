import type { Locator, Page } from "playwright-core";

export function settingsDialog(page: Page): Locator {
  return page.getByRole("dialog", { name: "Settings" });
}

/** Opens the settings from the account menu, optionally at a section. The window must be at least 640 px wide. */
export async function openSettings(page: Page, section?: string): Promise<Locator> {
  // Not by a real click, because the update banner can cover the button; nor by a key press, because a thread that has
  // just loaded takes the focus.
  await page.locator("[data-account-menu] button[aria-haspopup]").dispatchEvent("click");
  await page.getByRole("menuitem", { name: "Settings" }).click();
  const dialog = settingsDialog(page);
  await dialog.waitFor();
  if (section) await dialog.getByRole("navigation").getByRole("button", { name: section }).click();
  return dialog;
}

export async function closeSettings(page: Page): Promise<void> {
  await settingsDialog(page).getByRole("button", { name: "Close settings" }).click();
  await settingsDialog(page).waitFor({ state: "detached" });
}
