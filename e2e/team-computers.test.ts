import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { Faults } from "../src/gallery/server/scripted-server";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function openTeamMap(): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width: 1500, height: 850 }, reducedMotion: "reduce" });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await page.goto(`${app.address}/gallery?screen=team-map`);
  return page;
}

async function openComputers(page: Page): Promise<Locator> {
  await page.getByRole("button", { name: "Computer for Studio team: Studio desk" }).click();
  return page.getByRole("complementary", { name: "Team computers" });
}

const setFaults = (page: Page, faults: Faults) =>
  page.evaluate((faults) => window.galleryServer?.setFaults(faults), faults);

/** Drags a computer onto a team's tile. The tile may still be moving, because the panel has just opened. */
async function dragToTeam(page: Page, computer: string, team: string): Promise<void> {
  await page.getByRole("group", { name: `Drag ${computer} to a team` }).hover();
  await page.mouse.down();
  const tile = page.locator(`[data-team-key="${team}"]`);
  const isTarget = async () => {
    const { x, y, width, height } = (await tile.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    await page.mouse.move(x + width / 2, y + height / 2, { steps: 3 });
    return tile.getAttribute("data-computer-dropping");
  };
  await expect.poll(isTarget, { timeout: 60_000 }).toBe("true");
}

test("a computer is dragged onto a team, started, taken over and given back", async () => {
  const page = await openTeamMap();
  const panel = await openComputers(page);
  const spare = panel.getByRole("article", { name: "Spare desktop" });

  await dragToTeam(page, "Spare desktop", "Research");
  await page.getByText("Assign to Research").waitFor();
  await page.keyboard.press("Escape");
  await page.getByText("Assign to Research").waitFor({ state: "detached" });
  await page.mouse.up();
  expect(await page.getByRole("alertdialog").count()).toBe(0);

  await dragToTeam(page, "Spare desktop", "Research");
  await page.mouse.up();
  await page.getByRole("alertdialog", { name: "Assign Spare desktop to Research?" }).waitFor();
  await page.getByRole("button", { name: "Assign computer" }).click();
  await page.getByRole("button", { name: "Computer for Research team: Spare desktop" }).waitFor();

  await dragToTeam(page, "Spare desktop", "Studio");
  await page.mouse.up();
  await panel.getByText("Unassign Spare desktop from Research before moving it to another team.").waitFor();

  await spare.getByRole("button", { name: "Start / retry" }).click();
  await expectAccessible(page);
  const isRunning = async () => {
    await panel.getByRole("button", { name: "Refresh computers" }).click();
    return spare.getByText("Box · running").isVisible();
  };
  await expect.poll(isRunning, { timeout: 60_000 }).toBe(true);

  await spare.getByRole("button", { name: "Open desktop" }).click();
  const link = spare.getByRole("link", { name: "Open secure desktop" });
  expect(await link.getAttribute("href")).toMatch(/^https:/);
  await spare.getByRole("button", { name: "Return to bots" }).click();
  await link.waitFor({ state: "detached" });

  await spare.getByRole("button", { name: "Open desktop" }).click();
  await link.waitFor();
  await page.getByRole("button", { name: "Open chat with Ledger" }).click();
  const countControlRequests = () =>
    page.evaluate(() => window.galleryServer?.requests.filter((line) => line.endsWith("/spare/control")).length);
  await expect.poll(countControlRequests, { timeout: 60_000 }).toBe(4); // The second desktop was released too.
});

test("a failed creation is retried with the same request id", async () => {
  const page = await openTeamMap();
  const panel = await openComputers(page);
  const sent: string[] = [];
  await page.exposeFunction("reportCreation", (body: string) => sent.push(JSON.parse(body).requestId));
  await page.evaluate(() => {
    const send = window.fetch;
    window.fetch = (target, options) => {
      if (target === "/api/team-computers" && options?.method === "POST") {
        Reflect.get(window, "reportCreation")(options.body);
      }
      return send(target, options);
    };
  });
  const createBox = async (name: string) => {
    await panel.getByRole("button", { name: "New Box computer" }).click();
    await panel.getByLabel("New Box computer").fill(name);
    await panel.getByRole("button", { name: "Create Box" }).click();
  };

  await setFaults(page, { refuse: "writes", only: "/api/team-computers" });
  await createBox("Reports");
  await panel.getByText("The scripted server refused this request.").waitFor();
  await setFaults(page, {});
  await panel.getByRole("button", { name: "Create Box" }).click();
  await panel.getByRole("article", { name: "Reports" }).waitFor();
  await createBox("Letters");
  await panel.getByRole("article", { name: "Letters" }).waitFor();
  const [first, second, third] = sent;
  expect(second).toBe(first);
  expect(third).not.toBe(first);
});

test("shared instructions count bytes, ask before changes are discarded, and need a loaded text", async () => {
  const page = await openTeamMap();
  const dialog = page.getByRole("dialog", { name: "Studio shared instructions" });
  const field = dialog.getByRole("textbox");
  const save = dialog.getByRole("button", { name: "Save shared instructions" });
  const openInstructions = async () => {
    await page.getByRole("button", { name: "Manage Studio team" }).click();
    await page.getByRole("menuitem", { name: "Edit Studio shared instructions" }).click();
  };

  await openInstructions();
  await field.fill("€".repeat(8001));
  await dialog.getByText("24,003 / 24,000 bytes").waitFor();
  await expectAccessible(page);
  expect(await save.isDisabled()).toBe(true);
  await field.fill("€".repeat(8000));
  await save.click();
  await dialog.getByText("Last saved").waitFor();
  await expect.poll(() => save.isDisabled()).toBe(true);

  await field.fill("A new goal");
  await field.press("Escape");
  await page.getByRole("alertdialog").getByRole("button", { name: "Cancel" }).click();
  expect(await field.inputValue()).toBe("A new goal");
  await dialog.getByRole("button", { name: "Close shared instructions" }).click();
  await page.getByRole("button", { name: "Discard changes" }).click();
  await dialog.waitFor({ state: "detached" });

  await setFaults(page, { refuse: "all", only: "/api/section-context" });
  await openInstructions();
  await dialog.getByText("The scripted server refused this request.").waitFor();
  // After a failed load there is no field, because saving an empty one would overwrite the stored text.
  expect([await field.count(), await save.isDisabled()]).toEqual([0, true]);
  await setFaults(page, {});
  await dialog.getByRole("button", { name: "Try again" }).click();
  await expect.poll(() => field.inputValue()).toMatch(/^€+$/);
});
