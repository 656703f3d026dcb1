import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { Faults } from "../src/gallery/server/scripted-server";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { botSettingsPanel } from "./bot-settings";
import { type Point, touch } from "./touch";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

interface MapOptions {
  /** Entries for the browser's local storage. */
  readonly storage?: Readonly<Record<string, string>>;
  readonly hasTouch?: boolean;
  readonly width?: number;
  /** Whether the window shows the workspace of another host. */
  readonly isRemoteClient?: boolean;
}

/** Opens the map on a new device. */
async function openMap({
  storage = {},
  hasTouch = false,
  width = 1280,
  isRemoteClient = false,
}: MapOptions = {}): Promise<Page> {
  const context = await app.browser.newContext({ viewport: { width, height: 900 }, hasTouch });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await page.goto(`${app.address}/gallery`, { waitUntil: "commit" });
  await page.evaluate((entries) => {
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, value);
  }, storage);
  if (isRemoteClient) await page.addInitScript("window.vyr = { remoteClient: { active: true } }");
  await page.goto(`${app.address}/gallery?screen=team-map`);
  await waitUntilSettled(page);
  return page;
}

/** Waits until everything that affects the canvas size has loaded, and the view has adapted. */
async function waitUntilSettled(page: Page): Promise<void> {
  await page.getByText("Agent handoffs · 3").waitFor();
  await page.locator("[data-arrange-team]:enabled").first().waitFor();
  await nextFrames(page);
}

const nextFrames = (page: Page) =>
  page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))));

const canvas = (page: Page) => page.getByRole("region", { name: "Team canvas" });
const team = (page: Page, name: string) => page.getByRole("region", { name: `${name} team`, exact: true });
const teamHandle = (page: Page, name: string) => page.getByRole("button", { name: `Arrange ${name} team` });
const bot = (page: Page, name: string) => page.getByRole("button", { name: `Edit ${name}`, exact: true });
const status = (page: Page) => canvas(page).getByRole("status");
const question = (page: Page) => page.getByRole("alertdialog");
const zoomOf = async (page: Page) => Number.parseInt(await page.locator("[data-zoom]").innerText(), 10);
const botsIn = (page: Page, name: string) =>
  team(page, name)
    .locator("[data-bot-id]")
    .evaluateAll((buttons) => buttons.map((button) => button.getAttribute("data-bot-id")));
const setFaults = (page: Page, faults: Faults) =>
  page.evaluate((faults) => window.galleryServer?.setFaults(faults), faults);

async function boxOf(element: Locator) {
  const box = await element.boundingBox();
  if (!box) throw new Error("The element is not on the screen");
  return box;
}

async function middleOf(element: Locator): Promise<Point> {
  const { x, y, width, height } = await boxOf(element);
  return { x: x + width / 2, y: y + height / 2 };
}

/** Returns an element's position in whole pixels. */
async function placeOf(element: Locator): Promise<Point> {
  const { x, y } = await boxOf(element);
  return { x: Math.round(x), y: Math.round(y) };
}

/** Presses the element and drags it to a point, without releasing it. */
async function dragTo(element: Locator, { x, y }: Point): Promise<void> {
  const { mouse } = element.page();
  const from = await middleOf(element);
  await mouse.move(from.x, from.y);
  await mouse.down();
  await mouse.move((from.x + x) / 2, (from.y + y) / 2);
  await mouse.move(x, y);
}

async function dropOn(element: Locator, target: Locator): Promise<void> {
  await dragTo(element, await middleOf(target));
  await element.page().mouse.up();
}

/** Returns a point of the canvas that no team covers. */
async function emptyPoint(page: Page): Promise<Point> {
  const research = await boxOf(team(page, "Research"));
  return { x: research.x + research.width + 150, y: research.y + research.height / 2 };
}

test("the map fits itself, and pans and zooms about the pointer", async () => {
  const page = await openMap();
  const studio = team(page, "Studio");
  const frame = await boxOf(canvas(page));
  for (const name of ["General", "Studio", "Research"]) {
    const tile = await boxOf(team(page, name));
    expect(tile.x).toBeGreaterThan(frame.x);
    expect(tile.x + tile.width).toBeLessThan(frame.x + frame.width);
    expect(tile.y).toBeGreaterThan(frame.y);
    expect(tile.y + tile.height).toBeLessThan(frame.y + frame.height);
  }
  const [fitted, fittedZoom] = [await placeOf(studio), await zoomOf(page)];
  const movedBy = (x: number, y: number) => ({ x: fitted.x + x, y: fitted.y + y });

  const start = await emptyPoint(page);
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  await page.mouse.move(start.x - 50, start.y + 10);
  await page.mouse.move(start.x - 100, start.y + 20);
  await page.mouse.up();
  await expect.poll(() => placeOf(studio)).toEqual(movedBy(-100, 20));
  await page.mouse.wheel(0, 20);
  await expect.poll(() => placeOf(studio)).toEqual(movedBy(-100, 0));
  const turnWheel = (deltaX: number, deltaMode: number) =>
    canvas(page).evaluate(
      (element, wheel) => element.dispatchEvent(new WheelEvent("wheel", { cancelable: true, ...wheel })),
      { deltaX, deltaMode },
    );
  await turnWheel(-5, 1); // Scrolls by lines of 16 px.
  await expect.poll(() => placeOf(studio)).toEqual(movedBy(-20, 0));

  await canvas(page).focus();
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("ArrowUp");
  await expect.poll(() => placeOf(studio)).toEqual(movedBy(-80, 60));
  await page.keyboard.press("0");
  await expect.poll(() => placeOf(studio)).toEqual(fitted);

  const pointer = await middleOf(bot(page, "Harbour"));
  await page.mouse.move(pointer.x, pointer.y);
  await page.keyboard.down("Control");
  for (const [delta, limit] of [
    [-400, 150],
    [900, 30],
  ] as const) {
    await page.mouse.wheel(0, delta);
    await expect.poll(() => zoomOf(page)).toBe(limit);
    const { x, y } = await middleOf(bot(page, "Harbour"));
    expect(Math.hypot(x - pointer.x, y - pointer.y)).toBeLessThan(1);
  }
  await page.keyboard.up("Control");
  await page.getByRole("button", { name: "Fit teams to view" }).click();
  await expect.poll(() => zoomOf(page)).toBe(fittedZoom);
  await page.getByRole("button", { name: "Zoom in" }).click();
  await expect.poll(() => zoomOf(page)).toBeGreaterThan(fittedZoom);
  await canvas(page).press("-");
  await expect.poll(() => zoomOf(page)).toBe(fittedZoom);
});

test("a moved team and a reordered bot are still there after a reload", async () => {
  const page = await openMap();
  const distanceOfTeams = async () => {
    const [research, general] = [await placeOf(team(page, "Research")), await placeOf(team(page, "General"))];
    return { x: research.x - general.x, y: research.y - general.y };
  };
  const before = await distanceOfTeams();
  const from = await middleOf(teamHandle(page, "Research"));
  await dragTo(teamHandle(page, "Research"), { x: from.x + 120, y: from.y - 30 });
  await page.mouse.up();
  await expect.poll(distanceOfTeams).toEqual({ x: before.x + 120, y: before.y - 30 });
  await dropOn(bot(page, "Ledger"), bot(page, "Scout"));
  // The order is unchanged, because Ledger was not dropped below the middle of Scout.
  await expect.poll(() => botsIn(page, "General")).toEqual(["ledger", "scout"]);
  const scout = await middleOf(bot(page, "Scout"));
  await dragTo(bot(page, "Ledger"), { x: scout.x, y: scout.y + 50 });
  await page.getByText("Arrange Ledger in General").first().waitFor();
  await page.mouse.up();
  await expect.poll(() => botsIn(page, "General")).toEqual(["scout", "ledger"]);
  await expect.poll(() => status(page).innerText()).toBe("Ledger arranged in General. Team membership is unchanged.");

  await bot(page, "Post").press("Alt+ArrowDown");
  await expect.poll(() => botsIn(page, "Studio")).toEqual(["forge", "harbour", "post"]);
  const arranged = await distanceOfTeams();
  const { y } = await placeOf(team(page, "Research"));
  await teamHandle(page, "Research").press("Shift+ArrowUp");
  await expect.poll(async () => (await placeOf(team(page, "Research"))).y).toBeLessThan(y - 20);
  await teamHandle(page, "Research").press("Shift+ArrowDown");
  await expect.poll(distanceOfTeams).toEqual(arranged);

  await page.reload();
  await waitUntilSettled(page);
  expect(await botsIn(page, "General")).toEqual(["scout", "ledger"]);
  expect(await botsIn(page, "Studio")).toEqual(["forge", "harbour", "post"]);
  await expect.poll(distanceOfTeams).toEqual(arranged);
});

test("Escape puts back what is dragged, and releasing a drag presses nothing", async () => {
  const page = await openMap();
  const settings = botSettingsPanel(page);
  const research = await placeOf(team(page, "Research"));
  const point = await emptyPoint(page);
  await dragTo(teamHandle(page, "Research"), point);
  await expect.poll(() => placeOf(team(page, "Research"))).not.toEqual(research);
  await page.keyboard.press("Escape");
  await expect.poll(() => placeOf(team(page, "Research"))).toEqual(research);
  await page.mouse.up();
  expect(await page.evaluate(() => localStorage.getItem("vym-team-canvas:gallery"))).toBeNull();

  const forge = await middleOf(bot(page, "Forge"));
  await dragTo(bot(page, "Forge"), { x: forge.x + 20, y: forge.y });
  await page.keyboard.press("Escape");
  await page.mouse.up(); // Over the button that was pressed.
  await dragTo(bot(page, "Forge"), point);
  await page.mouse.up();
  await nextFrames(page);
  expect(await settings.count()).toBe(0);
  expect(await question(page).count()).toBe(0);
  expect(await botsIn(page, "Studio")).toEqual(["forge", "post", "harbour"]);

  await bot(page, "Forge").click();
  await settings.waitFor();
});

test("a bot moves to another team only after a question", async () => {
  const page = await openMap();
  await dragTo(bot(page, "Scout"), await middleOf(team(page, "Research")));
  await page.getByText("Move Scout to Research · changes team membership").first().waitFor();
  await page.mouse.up();
  await question(page).getByText("Move Scout to Research?").waitFor();
  expect(await status(page).innerText()).toBe("Review moving Scout to Research.");
  await page.keyboard.press("Escape");
  const cancelled = "Move cancelled. Team membership is unchanged.";
  await expect.poll(() => status(page).innerText()).toBe(cancelled);

  await setFaults(page, { refuse: "writes" });
  await dropOn(bot(page, "Scout"), team(page, "Research"));
  await question(page).getByRole("button", { name: "Move bot" }).click();
  const alert = page.getByRole("main").getByRole("alert");
  await alert.getByText("The scripted server refused this request.").waitFor();
  await expect.poll(() => status(page).innerText()).toBe(cancelled);
  expect(await botsIn(page, "General")).toEqual(["ledger", "scout"]);
  await alert.getByRole("button", { name: "Close" }).click();
  await alert.waitFor({ state: "detached" });

  await setFaults(page, {});
  await nextFrames(page);
  await dropOn(bot(page, "Scout"), team(page, "Research"));
  await question(page).getByRole("button", { name: "Move bot" }).click();
  await expect.poll(() => botsIn(page, "Research")).toEqual(["scout"]);
  await expect.poll(() => status(page).innerText()).toBe("Moved Scout to Research.");
  await dropOn(bot(page, "Post"), team(page, "General"));
  await question(page).getByRole("button", { name: "Move bot" }).click();
  await expect.poll(() => botsIn(page, "General")).toEqual(["ledger", "post"]);
});

test("a finger pans and drags, and a second finger or a lost one changes nothing", async () => {
  const page = await openMap({ hasTouch: true });
  const research = team(page, "Research");
  const before = await placeOf(research);
  const empty = await emptyPoint(page);
  const offsetBy = ({ x, y }: Point, dx: number, dy = 0) => ({ x: x + dx, y: y + dy });
  await touch(page, [empty], [offsetBy(empty, 30)], [offsetBy(empty, 60, 10)]);
  await expect.poll(() => placeOf(research)).toEqual(offsetBy(before, 60, 10));

  const handle = await middleOf(teamHandle(page, "Research"));
  const [second, third] = [offsetBy(handle, 40), offsetBy(handle, 80)];
  await touch(page, [handle], [second], [second, offsetBy(handle, 300)], [third, offsetBy(handle, 200)], [third]);
  await expect.poll(() => placeOf(research)).toEqual(offsetBy(before, 140, 10));

  const session = await page.context().newCDPSession(page);
  const send = (type: "touchStart" | "touchMove" | "touchCancel", touchPoints: Point[]) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints });
  await send("touchStart", [third]);
  await send("touchMove", [offsetBy(third, 50)]);
  await send("touchMove", [offsetBy(third, 100)]);
  await expect.poll(() => placeOf(research)).not.toEqual(offsetBy(before, 140, 10));
  await send("touchCancel", []);
  await expect.poll(() => placeOf(research)).toEqual(offsetBy(before, 140, 10));

  await bot(page, "Ledger").tap();
  await botSettingsPanel(page).waitFor();
});

test("a phone shows the first team at a size that a finger can press, and all teams on request", async () => {
  const page = await openMap({ hasTouch: true, width: 390 });
  await expect.poll(() => zoomOf(page)).toBe(100);
  const [frame, general] = [await boxOf(canvas(page)), await boxOf(team(page, "General"))];
  expect(general.x).toBeGreaterThan(frame.x);
  expect(general.x + general.width).toBeLessThan(frame.x + frame.width);
  await expectAccessible(page);

  await canvas(page).press("Tab");
  const hidden = page.getByRole("button", { name: "Computer for Studio team" });
  await hidden.focus();
  await expect.poll(async () => (await boxOf(hidden)).x).toBeLessThan(frame.width);
  expect(await boxOf(canvas(page))).toEqual(frame); // The view has moved, not the page.
  await page.getByRole("button", { name: "Fit teams to view" }).tap();
  await expect.poll(() => zoomOf(page)).toBeLessThan(50);
});

test("damaged positions are ignored, and a team can have any name or disappear during a drag", async () => {
  const page = await openMap({
    storage: {
      "vym-team-canvas:gallery":
        '{"Studio":{"x":"1","y":5},"Research":null,"":{"x":1e9,"y":0},"__proto__":{"x":40,"y":900}}',
      "vym-team-canvas:gallery:bot-order": '{"":7,"Studio":["harbour",3,"harbour"]',
    },
  });
  expect(await botsIn(page, "Studio")).toEqual(["forge", "post", "harbour"]);
  expect((await placeOf(team(page, "Studio"))).y).toBe((await placeOf(team(page, "General"))).y);

  const request = (method: string, path: string, body?: object) =>
    page.evaluate(([method, path, body]) => fetch(path, { method, body }).then(({ ok }) => ok), [
      method,
      `/api/sidebar-sections${path}`,
      body && JSON.stringify(body),
    ] as const);
  await request("POST", "", { name: "__proto__", botIds: [] });
  const odd = team(page, "__proto__");
  await odd.waitFor();
  await nextFrames(page);
  expect((await placeOf(odd)).x).toBe((await placeOf(team(page, "General"))).x);
  const before = await placeOf(odd);
  await teamHandle(page, "__proto__").press("ArrowRight");
  await expect.poll(async () => (await placeOf(odd)).x).toBeGreaterThan(before.x);
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem("vym-team-canvas:gallery")))
    .toBe('{"__proto__":{"x":50,"y":900}}');

  await dragTo(bot(page, "Scout"), await middleOf(odd));
  await page.getByText("Move Scout to __proto__").first().waitFor();
  await request("DELETE", "?section=__proto__");
  await odd.waitFor({ state: "detached" });
  await page.mouse.up();
  await nextFrames(page);
  expect(await question(page).count()).toBe(0);
  expect(await botsIn(page, "General")).toEqual(["ledger", "scout"]);
});

test("teams are created, renamed and deleted, and the map stays while other pages are open", async () => {
  const page = await openMap();
  await page.getByRole("button", { name: "Add to team map" }).click();
  await page.getByRole("menuitem", { name: "Create team" }).click();
  await page.getByRole("textbox", { name: "Team name" }).fill("Sales");
  await page.getByRole("dialog").getByRole("button", { name: "Create team" }).click();
  await team(page, "Sales").waitFor();

  const choose = async (name: string, item: string) => {
    await page.getByRole("button", { name: `Manage ${name} team` }).click();
    await page.getByRole("menuitem", { name: item }).click();
  };
  await page.getByRole("button", { name: "Manage Sales team" }).click();
  await page.getByRole("menuitem", { name: "Delete Sales team" }).waitFor();
  await expectAccessible(page);
  await page.keyboard.press("Escape");
  await choose("Sales", "Rename Sales team");
  await page.getByRole("textbox", { name: "Team name" }).fill("Shop");
  await page.keyboard.press("Enter");
  await choose("Shop", "Delete Shop team");
  await question(page).getByRole("button", { name: "Delete team" }).click();
  await team(page, "Shop").waitFor({ state: "detached" });
  await page.getByRole("button", { name: "Manage Studio team" }).click();
  await expect
    .poll(() => page.getByRole("menuitem").allInnerTexts())
    .toEqual(["Move bots to Studio", "Shared instructions"]);
  await page.keyboard.press("Escape");

  for (const name of ["Automations", "Deployments"]) {
    await page.getByRole("button", { name: "Tools" }).click();
    await page.getByRole("menuitem", { name }).click();
    await canvas(page).waitFor({ state: "detached" });
    await page.getByRole("button", { name: /^Back/ }).click();
    await canvas(page).waitFor();
  }

  await page.getByText("Agent handoffs · 3").click();
  const handoffs = page.locator("details", { hasText: "Agent handoffs" }).getByRole("button");
  await expect
    .poll(async () => (await handoffs.allInnerTexts()).map((text) => text.replaceAll("\n", " ")))
    .toEqual([
      "Forge Post Running",
      "Forge Ledger Check the prices in the new list Queued",
      expect.stringMatching(/^Forge Harbour \d/),
    ]);
  await handoffs.nth(1).click();
  await page.getByRole("heading", { level: 1, name: "Ledger" }).waitFor();
});

test("a computer that is dragged in from elsewhere is offered to the team", async () => {
  const page = await openMap();
  const dropOnResearch = (type: string) =>
    team(page, "Research").evaluate((tile, type) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.setData(type, "spare");
      const drag = { dataTransfer, bubbles: true, cancelable: true };
      const isRefused = tile.dispatchEvent(new DragEvent("dragover", drag));
      if (!isRefused) tile.dispatchEvent(new DragEvent("drop", drag));
      return !isRefused;
    }, type);
  expect(await dropOnResearch("text/plain")).toBe(false);
  expect(await dropOnResearch("application/x-vym-computer")).toBe(true);
  await question(page).getByRole("button", { name: "Assign computer" }).click();
  await page.getByRole("button", { name: "Computer for Research team: Spare desktop" }).waitFor();
});

test("a remote client can arrange the map but not change teams", async () => {
  const page = await openMap({ isRemoteClient: true });
  expect(await page.getByRole("button", { name: /^(Add to team map|Manage|Computer for)/ }).count()).toBe(0);
  await dropOn(bot(page, "Scout"), team(page, "Research"));
  await bot(page, "Ledger").press("Alt+ArrowDown");
  await expect.poll(() => botsIn(page, "General")).toEqual(["scout", "ledger"]);
  expect(await question(page).count()).toBe(0);
});
