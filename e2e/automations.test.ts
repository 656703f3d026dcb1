import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import type { Routine } from "../src/lib/records/routine";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi, setUpBot } from "./conversation";
import { phoneScreen } from "./phone";
import { restingBox } from "./resting-box";

const HOUR_PX = 64;

let app: RunningApp;
let page: Page;
let bot: Bot;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  bot = await setUpBot(app, page, "Plan");
});
afterAll(() => app?.stop());

async function openPage(name: "Today" | "Responsibilities" | "Automations"): Promise<void> {
  const tools = page.getByRole("button", { name: "Tools" });
  if (!(await tools.isVisible())) await page.getByRole("button", { name: "Back", exact: true }).click();
  await tools.hover();
  await page.getByRole("menuitem", { name }).click();
  await tools.waitFor({ state: "hidden" });
}

/** Opens next week in the calendar, so that every slot is in the future. */
async function openNextWeek(): Promise<void> {
  await openPage("Automations");
  await page.getByRole("button", { name: "Next dates" }).click();
}

/** Returns the column of a weekday in the displayed week. */
const dayColumn = (weekday: string): Locator =>
  page.getByRole("group", { name: new RegExp(`^${weekday}, .* calendar$`) });
const calendarBlock = (column: Locator, name: string): Locator =>
  column.getByRole("button", { name: new RegExp(`^${name}`) });
const dialog = (name: string): Locator => page.getByRole("dialog", { name });

/** Moves the pointer to an hour in the column, such as 14.5 for half past two. */
async function pointAt(column: Locator, hour: number): Promise<void> {
  await column.evaluate((element, top) => element.closest("section")?.scrollTo({ top }), (hour - 2) * HOUR_PX);
  const box = await restingBox(column);
  await page.mouse.move(box.x + box.width / 2, box.y + hour * HOUR_PX + 2);
}

async function fillQuickCreate(title: string): Promise<void> {
  await page.getByLabel("Add title").fill(title);
  await page.getByLabel("What should the bot do?").fill("say: done");
}

async function saveQuickCreate(): Promise<void> {
  await dialog("Quick create").getByRole("button", { name: "Save" }).click();
  await dialog("Quick create").waitFor({ state: "detached" });
}

async function routineNamed(name: string): Promise<Routine | undefined> {
  const { routines } = (await callApi(page, "GET", "/api/routines")) as unknown as { routines: Routine[] };
  return routines.find((routine) => routine.name === name);
}

test("pressing, dragging over and dropping a bot on a slot create there; a moved block stays moved", async () => {
  await openNextWeek();
  await pointAt(dayColumn("Monday"), 10);
  await page.mouse.down();
  await page.mouse.up();
  await dialog("Quick create").getByText("10:00 AM").waitFor();
  await fillQuickCreate("Pressed");
  await expectAccessible(page);
  await saveQuickCreate();

  await pointAt(dayColumn("Monday"), 9.75);
  await page.mouse.down();
  await pointAt(dayColumn("Monday"), 12);
  await page.mouse.up();
  await dialog("Quick create").getByText("9:45 AM").waitFor();
  await fillQuickCreate("Dragged");
  await saveQuickCreate();
  const gapToColumn = async () => {
    const dragged = await restingBox(calendarBlock(dayColumn("Monday"), "Dragged"));
    return (await restingBox(calendarBlock(dayColumn("Monday"), "Pressed"))).x - dragged.x - dragged.width;
  };
  await expect.poll(gapToColumn).toBeGreaterThanOrEqual(0);

  const targetPosition = { x: 30, y: 13 * HOUR_PX + 2 };
  // Filter by another bot. The new routine must be visible even so, because saving it resets the filter.
  await page.getByLabel("Filter schedule by bot").selectOption("Juno");
  await page
    .getByRole("button", { name: "Drag Plan onto the schedule" })
    .dragTo(dayColumn("Wednesday"), { targetPosition });
  await dialog("Quick create").getByText("1:00 PM").waitFor();
  expect(await page.getByLabel("Assign a bot").inputValue()).toBe(bot.id);
  await fillQuickCreate("Dropped");
  await saveQuickCreate();

  await calendarBlock(dayColumn("Wednesday"), "Dropped").dragTo(dayColumn("Friday"), { targetPosition });
  await calendarBlock(dayColumn("Friday"), "Dropped 1:00 PM").waitFor();
  await expectAccessible(page);
  await expect.poll(async () => new Date((await routineNamed("Dropped"))?.nextRunAt ?? 0).getDay()).toBe(5);
  await page.reload();
  await page.getByRole("button", { name: "Tools" }).waitFor();
  await openNextWeek();
  await calendarBlock(dayColumn("Friday"), "Dropped 1:00 PM").waitFor();
});

test("the calendar shows a new routine whose date or time is not in view", async () => {
  await openNextWeek();
  await pointAt(dayColumn("Monday"), 20);
  await page.keyboard.press("c");
  await fillQuickCreate("Early");
  await dialog("Quick create").getByRole("button", { name: "More options" }).click();
  await page.getByLabel("Repeat").selectOption({ label: "Every weekday (Monday to Friday)" });
  await page.locator('input[type="time"]').fill("04:00");
  await page.getByRole("button", { name: "Schedule routine" }).click();
  await expect
    .poll(async () => (await calendarBlock(dayColumn("Monday"), "Early").boundingBox())?.y)
    .toBeGreaterThan(100);
  await page.keyboard.press("c"); // for the next whole hour, while next week is displayed
  await fillQuickCreate("Soon");
  await saveQuickCreate();
  await page.getByRole("button", { name: /^Soon/ }).waitFor();
});

test("an unsaved routine keeps its bot and schedule after a reload", async () => {
  const openQuickCreate = async () => {
    await openPage("Automations");
    await page.getByRole("button", { name: /^New/ }).click();
    await page.getByRole("menuitem").first().click();
  };
  const repeat = page.getByLabel("Repeat");
  await openQuickCreate();
  await fillQuickCreate("Reloaded");
  await page.getByRole("button", { name: "More options" }).click();
  await dialog("Create calendar event").getByRole("button", { name: "Milo" }).click();
  await repeat.selectOption("weekdays");
  await page.locator('input[type="time"]').fill("04:00");
  await page.reload();
  await page.getByRole("button", { name: "Tools" }).waitFor();
  await openQuickCreate();
  expect(await page.getByLabel("Assign a bot").locator("option:checked").textContent()).toBe("Milo");
  await page.getByRole("button", { name: "More options" }).click();
  expect(await repeat.inputValue()).toBe("weekdays");
  expect(await page.locator('input[type="time"]').inputValue()).toBe("04:00");
  await page.getByRole("button", { name: "Cancel" }).click();
});

test("a time in the past is reported at once, and the typed text survives closing the dialog", async () => {
  await openPage("Automations");
  await page.getByRole("button", { name: "Previous dates" }).click();
  await pointAt(dayColumn("Tuesday"), 9);
  await page.mouse.down();
  await page.mouse.up();
  await fillQuickCreate("Too late");
  await dialog("Quick create").getByText("This time has passed.").waitFor();
  expect(await dialog("Quick create").getByRole("button", { name: "Save" }).isDisabled()).toBe(true);
  await page.keyboard.press("Escape");
  await dialog("Quick create").waitFor({ state: "detached" });
  await page.mouse.down();
  await page.mouse.up();
  expect(await page.getByLabel("Add title").inputValue()).toBe("Too late");
  await page.getByLabel("Add title").fill("");
  await page.getByLabel("What should the bot do?").fill("");
  await page.keyboard.press("Escape");
});

test("a routine is created, moved and deleted by keyboard alone", async () => {
  await openNextWeek();
  await page.getByRole("button", { name: "Drag Plan onto the schedule" }).focus();
  for (const key of ["Enter", "ArrowRight", "ArrowDown", "Shift+ArrowDown", "Enter"]) await page.keyboard.press(key);
  await dialog("Quick create").getByText("9:35 AM").waitFor();
  await page.keyboard.type("By keyboard");
  for (const key of ["Tab", "Tab"]) await page.keyboard.press(key);
  await page.keyboard.type("say: done");
  await page.getByLabel("Add title").press("Enter");
  await dialog("Quick create").waitFor({ state: "detached" });

  await calendarBlock(dayColumn("Tuesday"), "By keyboard").focus();
  for (const key of ["Alt+ArrowRight", "Alt+ArrowDown", "Enter"]) await page.keyboard.press(key);
  await calendarBlock(dayColumn("Wednesday"), "By keyboard 9:50 AM").press("Enter");
  await dialog("Calendar event details").getByRole("button", { name: "Delete" }).press("Enter");
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).press("Enter");
  await expect.poll(() => routineNamed("By keyboard")).toBeUndefined();

  await page.keyboard.press("1");
  await page.getByRole("combobox", { name: "Schedule range" }).waitFor();
  await expect.poll(() => page.getByRole("group", { name: / calendar$/ }).count()).toBe(1);
});

test("every kind of repeat is saved, and does not change when it is reopened and saved", async () => {
  await openPage("Automations");
  const editor = dialog("Edit calendar event");
  const choices = await createWithEachRepeat();
  await page.getByRole("radio", { name: "List" }).click();
  for (const name of choices) {
    const before = await routineNamed(name);
    await page
      .getByRole("button", { name: new RegExp(`^${escapeForSearch(name)}`) })
      .first()
      .click();
    await dialog("Calendar event details").getByRole("button", { name: "Edit" }).click();
    await editor.waitFor();
    await editor.getByRole("button", { name: "Save" }).click();
    await editor.waitFor({ state: "detached" });
    const { schedule, enabled, resultsThreadId } = (await routineNamed(name)) ?? {};
    // The start time of an interval is computed again for each request.
    const anchor = schedule?.type === "interval" && { anchorAt: expect.any(Number) };
    expect({ schedule, enabled, resultsThreadId }).toEqual({
      schedule: { ...before?.schedule, ...anchor },
      enabled: before?.enabled,
      resultsThreadId: before?.resultsThreadId,
    });
  }
  await expectAccessible(page);
});

/** Creates a routine for each repeat choice, and returns their names. */
async function createWithEachRepeat(): Promise<readonly string[]> {
  const editor = dialog("Create calendar event");
  const names: string[] = [];
  for (let index = 0; names.length === index; index++) {
    await page.getByRole("button", { name: "New", exact: true }).click();
    await page.getByRole("menuitem", { name: /^Scheduled task/ }).click();
    await page.getByRole("button", { name: "More options" }).click();
    const repeat = editor.getByLabel("Repeat", { exact: true });
    await repeat.waitFor();
    const options = await repeat.locator("option").allInnerTexts();
    const name = options[index];
    if (!name) break;
    await repeat.selectOption({ index });
    await editor.getByLabel("Add title").fill(name);
    await editor.getByLabel("Add instructions for the bot").fill("say: done");
    await editor.getByRole("button", { name: "Schedule routine" }).click();
    await editor.waitFor({ state: "detached" });
    names.push(name);
  }
  await page.keyboard.press("Escape");
  expect(names).toHaveLength(9);
  return names;
}

function escapeForSearch(text: string): string {
  return text.replace(/[()]/g, "\\$&");
}

test("the long editor shows in the window that somebody has changed the text, before saving again replaces it", async () => {
  const routine = { botId: bot.id, name: "Contested", prompt: "say: one" };
  const { routine: created } = (await callApi(page, "POST", "/api/routines", routine)) as unknown as {
    routine: Routine;
  };
  await openPage("Automations");
  await page.getByRole("radio", { name: "List" }).click();
  await page.getByRole("button", { name: /^Contested/ }).click();
  await dialog("Calendar event details").getByRole("button", { name: "Edit" }).click();
  const editor = dialog("Edit calendar event");
  await editor.getByLabel("Add instructions for the bot").fill("say: mine");
  await callApi(page, "PATCH", `/api/routines/${encodeURIComponent(created.id)}`, { prompt: "say: theirs" });
  await editor.getByRole("button", { name: "Save" }).click();
  const error = await restingBox(
    editor.getByRole("alert").filter({ hasText: "Somebody has changed the instructions" }),
  );
  expect(error.y + error.height).toBeLessThan(await page.evaluate(() => innerHeight));
  await editor.getByRole("button", { name: "Cancel" }).click();
});

test("a goal with a check-in stands in the soul and as a routine, and is removed from both", async () => {
  const goal = "Keep my inbox under 20 unread";
  await openPage("Responsibilities");
  await page.getByRole("tab", { name: "Plan" }).click();
  await page.getByRole("textbox", { name: "New goal" }).fill(`  ${goal.replace(" ", "  ")} `);
  await page.getByRole("button", { name: "Add" }).click();
  await page.getByText(/^Checks in every day at 9:00 AM · next /).waitFor();
  await expectAccessible(page);
  const readSoul = async () => (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot.soul ?? "";
  await expect.poll(readSoul).toContain(`- ${goal}\n`);
  const checkIn = () => routineNamed(`Check-in: ${goal}`);
  await expect.poll(async () => (await checkIn())?.schedule).toMatchObject({ type: "daily", time: "09:00" });

  // On another device, the instructions change, and another goal with a check-in is added.
  const device = await app.signIn(await app.browser.newContext());
  const soul = (await readSoul()).replace(`- ${goal}\n`, `- ${goal}\n- Order flour\n`);
  await callApi(device, "PATCH", `/api/bots/${bot.id}`, { soul: `${soul}\n\nAlways be brief.` });
  const schedule = { type: "daily", time: "10:00", weekdays: [1] };
  const other = { botId: bot.id, name: "Check-in: Order flour", prompt: "say: done", schedule };
  await callApi(device, "POST", "/api/routines", other);
  await page.getByRole("button", { name: `Remove goal: ${goal}` }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByText(/^Checks in Mon at 10:00 AM/).waitFor();
  await page.getByRole("button", { name: "Remove goal: Order flour" }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByRole("group", { name: "Suggested goals" }).waitFor();
  await expect.poll(readSoul).not.toContain(goal);
  expect(await readSoul()).toContain("Always be brief.");
  await expect.poll(checkIn).toBeUndefined();
  await device.context().close();
});

test("a check-in whose answer is lost after the page was left is reported, and trying again creates no second one", async () => {
  const goal = "Watch the weather";
  await openPage("Responsibilities");
  await page.getByRole("tab", { name: "Plan" }).click();
  await page.getByRole("textbox", { name: "New goal" }).fill(goal);
  const triggers = "**/v1/projects/*/triggers";
  let loseAnswer = () => {};
  const isLeft = new Promise<void>((resolve) => {
    loseAnswer = resolve;
  });
  await page.route(triggers, async (route) => {
    if (route.request().method() !== "POST") return route.continue();
    await route.fetch();
    await isLeft;
    await route.abort();
  });
  await page.getByRole("button", { name: "Add" }).click();
  await openPage("Today");
  loseAnswer();
  const notice = page.getByRole("alert").filter({ hasText: "Plan · Goals" });
  await notice.getByText("Orvane is unreachable right now.").waitFor();
  await page.unroute(triggers);
  await notice.getByRole("button", { name: "Close" }).click();

  await openPage("Responsibilities");
  await page.getByRole("tab", { name: "Plan" }).click();
  expect(await page.getByRole("textbox", { name: "New goal" }).inputValue()).toBe(goal);
  await page.getByRole("button", { name: "Add" }).click();
  await expect.poll(() => page.getByRole("textbox", { name: "New goal" }).inputValue()).toBe("");
  const { routines } = (await callApi(page, "GET", "/api/routines")) as unknown as { routines: Routine[] };
  expect(routines.filter(({ name }) => name === `Check-in: ${goal}`)).toHaveLength(1);
  await page.getByRole("button", { name: `Remove goal: ${goal}` }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByRole("group", { name: "Suggested goals" }).waitFor();
});

test("while the platform is out of reach, the routines stay listed under the load error", async () => {
  await callApi(page, "POST", "/api/routines", { botId: bot.id, name: "Kept", prompt: "say: done" });
  await app.setFaults({ drop: ["/v1/projects"] });
  await openPage("Automations");
  await page.getByRole("radio", { name: "List" }).click();
  const error = page.getByRole("alert").getByText("Couldn't refresh routines.");
  await error.waitFor();
  await page.getByRole("article", { name: "Kept" }).waitFor();
  await page.getByRole("button", { name: /^Kept/ }).click();
  await dialog("Calendar event details").getByRole("button", { name: "Run now" }).click();
  await dialog("Calendar event details").getByText("Orvane is unreachable right now.").waitFor();
  // The error must not appear in a notice too.
  expect(await page.getByText("Orvane is unreachable right now.").count()).toBe(1);
  await page.keyboard.press("Escape");
  await app.setFaults({});
  await error.waitFor({ state: "detached" });
});

test("Today lists what is due, and gets a brief from the chosen bot", async () => {
  const soon = Date.now() + 600_000;
  const schedule = { type: "once", at: soon };
  await callApi(page, "POST", "/api/routines", { botId: bot.id, name: "Due soon", prompt: "say: done", schedule });
  await openPage("Today");
  const isToday = new Date(soon).getDate() === new Date().getDate();
  if (isToday) await page.getByRole("region", { name: "Later today" }).getByText("Due soon").waitFor();
  await expectAccessible(page);
  await page.getByRole("combobox", { name: "Who gives the brief" }).selectOption("Plan");
  await page.getByRole("button", { name: "Get my brief" }).click();
  await page.getByRole("textbox", { name: "Message Plan" }).waitFor();
  const brief = page.getByRole("log").getByText(isToday ? /Due soon/ : /planned for today/);
  await brief.last().waitFor();
});

test("a dialog keeps its text when the window becomes as narrow as a phone", async () => {
  await openPage("Automations");
  await page.getByRole("button", { name: "New", exact: true }).click();
  await page.getByRole("menuitem", { name: /^Scheduled task/ }).click();
  await fillQuickCreate("Narrow");
  await page.setViewportSize({ width: 390, height: 750 });
  await page.locator(".phone-shell").getByRole("dialog", { name: "Quick create" }).waitFor();
  expect(await page.getByLabel("Add title").inputValue()).toBe("Narrow");
  await page.keyboard.press("Escape");
  await phoneScreen(page).waitFor();
  await page.setViewportSize({ width: 1100, height: 750 });
  await dialog("Quick create").waitFor({ state: "detached" });
});

test("calls and team goals work on the gallery's scripted server", async () => {
  const gallery = await app.open("/gallery?screen=calls-and-goals");
  const column = gallery.getByRole("group", { name: /^Thursday, .* calendar$/ });
  const call = column.getByRole("button", { name: /^Design review/ });
  const resize = column.getByRole("slider", { name: "Resize event" });
  await call.waitFor();
  await resize.focus();
  await gallery.keyboard.press("ArrowDown");
  await resize.blur();
  await call.click();
  await gallery.getByText(/2:00 PM – 3:05 PM/).waitFor();
  await gallery.getByRole("button", { name: "Edit" }).click();
  await gallery.getByText("1 bot invited to the call.").waitFor();
  await gallery.getByRole("button", { name: "Ledger" }).last().click();
  await expectAccessible(gallery);
  await gallery.getByRole("button", { name: "Save" }).click();
  await column.getByRole("button", { name: /^Design review.*2 bots/ }).waitFor();

  await gallery.getByRole("button", { name: "Next dates" }).click(); // the calendar omits past days without a run
  await column.getByRole("button", { name: /^Prepare the launch/ }).click();
  await gallery.getByText("Team goal group").waitFor();
  await gallery.getByRole("button", { name: "Edit" }).click();
  await gallery.getByLabel("Choose a group").selectOption("");
  expect(await gallery.getByRole("button", { name: "Save" }).isDisabled()).toBe(true);
  await gallery.getByLabel("Choose a group").selectOption("Launch team");
  await gallery.getByRole("button", { name: "Save" }).click();
  await gallery.getByRole("dialog").waitFor({ state: "detached" });
  await gallery.close();
});
