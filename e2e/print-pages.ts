import { afterEach } from "vitest";
import { contexts } from "./browser";

/** How much of a page's text and of its console is printed. */
const TEXT_LENGTH = 3000;
const CONSOLE_LINES = 25;

// A failure in CI cannot be looked at, so the log says what each open page showed.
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
