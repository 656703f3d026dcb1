import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { codeFrame } from "./code";
import { type DesignWindow, startDesignWindow } from "./design";

let app: DesignWindow;
beforeAll(async () => {
  app = await startDesignWindow();
});
afterAll(() => app.stop());

const HOME = {
  id: "home",
  name: "Home",
  tree: { name: "Home", children: [{ id: "title", type: "text", name: "Title", text: "Welcome" }] },
} as const;

/** Sends a prompt and waits for the end of its turn. */
async function sendPrompt(panel: Locator, text: string): Promise<void> {
  await panel.getByLabel("Prompt").fill(text);
  await panel.getByRole("button", { name: "Send" }).click();
  await panel.getByRole("button", { name: "Stop" }).waitFor({ state: "detached", timeout: 90_000 });
}

test("the agent changes the selected layer, asks before a command, repairs a board and hands its chat to Code", async () => {
  const { page, openDesign } = app;
  const files = await openDesign([HOME]);
  const panel = page.getByRole("region", { name: "Design agent" });
  const title = page.locator("[data-design-artboard]").getByText("Welcome");
  const colorOf = () => title.evaluate((element) => getComputedStyle(element).color);

  const before = await colorOf();
  await title.click();
  await sendPrompt(panel, "set color of it to red");
  await expect.poll(colorOf).toBe("rgb(255, 0, 0)");
  await panel.getByText("I looked at “Home” and found no problems.").waitFor();
  await panel.getByRole("button", { name: "Undo all" }).click();
  await expect.poll(colorOf).toBe(before);

  await panel.getByLabel("Prompt").fill("run `touch x`");
  await page.keyboard.press("Enter");
  const card = panel.getByRole("region", { name: "Run a command?" });
  await card.getByText("$ touch x").waitFor();
  await expectAccessible(page);
  expect(existsSync(join(files.folder, "x"))).toBe(false);
  await card.getByRole("button", { name: "Allow once" }).click();
  await expect.poll(() => existsSync(join(files.folder, "x"))).toBe(true);

  await sendPrompt(panel, 'break board "Home"');
  await panel.getByRole("button", { name: "Fix it" }).click();
  await expect.poll(() => files.readBoard("home").children).toMatchObject([{ text: "Welcome" }]);

  // An external image is only requested when the user asks for it.
  await sendPrompt(panel, "say: ![Plan](https://example.invalid/plan.png)");
  const failure = panel.getByText("Couldn't show plan.png.");
  await panel.getByRole("button", { name: "Load image" }).waitFor();
  expect(await failure.count()).toBe(0);
  await panel.getByRole("button", { name: "Load image" }).click();
  await failure.waitFor();

  // A long conversation leaves the prompt bar its full height.
  expect(await panel.evaluate(({ lastElementChild: bar }) => bar && bar.scrollHeight - bar.clientHeight)).toBe(0);
  await panel.getByRole("button", { name: "Open in Orvane Code" }).click();
  const code = await codeFrame(page);
  await code.getByText("I repaired “Home”").waitFor();
});
