import type { Locator, Page } from "playwright-core";

export function settingsDialog(page: Page): Locator {
  return page.getByRole("dialog", { name: "Settings" });
}

/** Opens the settings from the account menu, optionally at a section. The window must be at least 640 px wide. */
export async function openSettings(page: Page, section?: string): Promise<Locator> {
  // Dispatch the click event directly. The update banner can cover the button, so a real click could miss it. A key
  // press could reach another element, because a thread takes the focus when it has loaded.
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
