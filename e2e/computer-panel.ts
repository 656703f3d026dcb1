import type { Locator, Page } from "playwright-core";
import type { Bot } from "../src/lib/records/bot";

export function computerPanel(page: Page): Locator {
  return page.getByRole("region", { name: "Bot's computer", exact: true });
}

/** Opens the selected bot's computer panel on a tab. */
export async function openComputerPanel(
  page: Page,
  tab: "Live" | "Computer" | "Terminal" = "Computer",
): Promise<Locator> {
  const panel = computerPanel(page);
  const toggle = page.getByRole("button", { name: "Bot's computer", exact: true });
  // Read the state of the toggle: directly after a page was opened, an open panel may not be visible yet.
  if ((await toggle.getAttribute("aria-pressed")) !== "true") await toggle.click();
  await panel.getByRole("button", { name: new RegExp(`^${tab}`) }).click();
  return panel;
}

/** Writes a file on a thread's computer, for example one for which a bot's command is waiting. */
export async function writeComputerFile(
  page: Page,
  bot: Pick<Bot, "id" | "threadId">,
  path: string,
  content: string | Buffer = "",
): Promise<void> {
  await page.evaluate(
    async ({ id, threadId, path, base64 }) => {
      const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
      await window.orvaneSdk?.session(id, threadId).files.write(path, bytes);
    },
    { id: bot.id, threadId: bot.threadId, path, base64: Buffer.from(content).toString("base64") },
  );
}

/** Returns the computer's status as reported by the platform, such as "running" or "stopped". */
export async function computerStatus(page: Page, { id, threadId }: Bot): Promise<string> {
  const session = await page.evaluate(({ id, threadId }) => window.orvaneSdk?.session(id, threadId).get(), {
    id,
    threadId,
  });
  return (session as { status: string }).status;
}

/** Waits for the visible shell's prompt, then types a command line into it. */
export async function typeInShell(page: Page, command: string): Promise<void> {
  await shellScreen(page).getByText("orvane@").first().waitFor();
  await page.waitForFunction(() => document.activeElement?.closest(".xterm"));
  await page.keyboard.type(`${command}\n`);
}

export function shellScreen(page: Page): Locator {
  return page.getByRole("tabpanel", { name: "Terminal" }).locator(".xterm-rows");
}
