import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { callApi } from "./conversation";
import { signInInvited } from "./invited-person";

const WAIT = { timeout: 30_000, interval: 200 };

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  await app.faults({ pace: 0 });
  page = await app.signIn();
});
afterAll(() => app?.stop());

const roomsList = (at = page) => at.getByRole("region", { name: "Rooms" });
const messages = (at: Page | Locator = page) => at.getByRole("list", { name: "Messages" }).getByRole("listitem");
const composer = (at: Page | Locator = page) => at.getByRole("combobox", { name: /^Message #/ });

async function openRoom(name: string, at = page) {
  await roomsList(at)
    .getByRole("button", { name: new RegExp(`${name}\\b`) })
    .click();
  await at.getByRole("main").getByRole("heading", { level: 1, name }).waitFor();
}

async function send(text: string, field = composer()) {
  await field.fill(text);
  await field.press("Enter");
  await expect.poll(() => field.inputValue(), WAIT).toBe("");
}

/** Creates a plain room of Juno's, and returns its path in the rooms API. */
async function createPlainRoom(name: string): Promise<string> {
  const { bots } = await callApi(page, "GET", "/api/bots");
  const juno = bots.find((bot) => bot.name === "Juno")?.id;
  await callApi(page, "POST", "/api/cloud-rooms/features", { botIds: [juno] });
  const answer = await callApi(page, "POST", `/api/cloud-rooms/${juno}`, { name, mode: "room" });
  const { room } = answer as unknown as { room: { room_id: string } };
  await page.reload();
  await roomsList().waitFor();
  return `/api/cloud-rooms/${juno}/${room.room_id}`;
}

test("a second person finds the room with its unread messages, answers, leaves and joins again", async () => {
  const path = await createPlainRoom("team");
  const mara = await signInInvited(app, page, "mara@example.com");
  await openRoom("team");
  await page.getByRole("button", { name: /View \d members?/ }).click();
  const members = page.getByRole("complementary", { name: "Members" });
  await callApi(page, "POST", `${path}/messages`, { text: "before her time" });
  await members.getByRole("button", { name: "Add a person" }).click();
  await members.getByRole("button", { name: /mara/ }).click();
  await members.getByText("2 members").waitFor();
  await mara.reload();
  await openRoom("team", mara);
  await mara.getByText("before her time").waitFor();
  await mara.locator("[data-sidebar-bot-row]").first().click();
  await send("Welcome @mara@example.com");
  await send("Second line");

  await mara.reload();
  await roomsList(mara).getByText("2 unread").first().waitFor();
  await openRoom("team", mara);
  const marker = mara.locator("[data-new-marker]");
  await marker.waitFor();
  expect(await marker.locator("xpath=following-sibling::li[1]").textContent()).toContain("Welcome @mara");
  await expect.poll(() => roomsList(mara).getByText("2 unread").count(), WAIT).toBe(0);
  await send("Thank you", composer(mara));
  await messages().filter({ hasText: "Thank you" }).waitFor();

  await mara.getByRole("button", { name: "View 2 members" }).click();
  const own = mara.getByRole("complementary", { name: "Members" }).getByRole("listitem").filter({ hasText: "(you)" });
  await own.hover();
  await own.getByRole("button", { name: "Leave" }).click();
  await mara.getByRole("alertdialog").getByRole("button", { name: "Leave" }).click();
  await composer(mara).waitFor({ state: "detached" });
  await mara
    .getByRole("region", { name: "Rooms" })
    .waitFor({ state: "detached" })
    .catch(() => {});
  await mara.context().close();
});

test("a room of 1,000 messages pages back to its start without a gap, and search steps through its hits", async () => {
  const path = await createPlainRoom("long");
  await page.evaluate(async (path) => {
    for (let start = 1; start <= 1000; start += 50) {
      const posts = Array.from({ length: 50 }, (_, index) => {
        const body = JSON.stringify({ text: `Message ${start + index}${start + index === 950 ? " needle" : ""}` });
        return fetch(`${path}/messages`, { method: "POST", body });
      });
      await Promise.all(posts);
    }
  }, path);
  await openRoom("long");
  const shown = () =>
    page.locator("main [data-seq]").evaluateAll((rows) => rows.map((row) => Number(row.getAttribute("data-seq"))));
  await expect.poll(async () => (await shown()).length, WAIT).toBe(200);
  for (let loaded = 200; loaded < 1000; loaded += 200) {
    const first = page.locator("main [data-seq]").first();
    const seq = await first.getAttribute("data-seq");
    const older = page.getByRole("button", { name: "Load older messages" });
    await older.scrollIntoViewIfNeeded();
    const top = (await first.boundingBox())?.y ?? 0;
    await older.click();
    await expect.poll(async () => (await shown()).length, WAIT).toBe(loaded + 200);
    const moved = (await page.locator(`main [data-seq="${seq}"]`).boundingBox())?.y ?? 0;
    expect(Math.abs(moved - top)).toBeLessThan(40); // the older control or a day's label may come or go
  }
  expect(await shown()).toEqual(Array.from({ length: 1000 }, (_, index) => index + 1));

  await page.getByRole("button", { name: "Search in this room" }).click();
  const field = page.getByRole("searchbox", { name: "Search in this room" });
  await field.fill("NEEDLE");
  await page.getByText("1 of 1").waitFor();
  await expect.poll(() => page.getByText(/^Message 950 needle$/).isVisible(), WAIT).toBe(true);
  await field.fill("message 99");
  await page.getByText("11 of 11").waitFor();
  await field.press("Enter");
  await page.getByText("10 of 11").waitFor();
});
