import { afterEach } from "vitest";
import { contexts } from "./browser";

/** The maximum number of characters of a page's text, and of lines of its console, to print. */
const TEXT_LENGTH = 3000;
const CONSOLE_LINES = 25;

// Print what each open page showed when a test failed, because nobody can look at the pages of a run in CI.
afterEach(async ({ task }) => {
  if (task.result?.state !== "fail") return;
  for (const page of [...contexts].flatMap((context) => context.pages())) {
    const text = await page
      .locator("body")
      .innerText({ timeout: 5000 })
      .catch((error: unknown) => String(error));
    const lines = await page.consoleMessages().catch(() => []);
    const said = lines.slice(-CONSOLE_LINES).map((line) => line.text().slice(0, 300));
    const shown = text.replace(/\n+/g, "\n").slice(-TEXT_LENGTH);
    console.log(`When "${task.name}" failed, ${page.url()} showed:\n${shown}\nIts console:\n${said.join("\n")}`);
  }
});
