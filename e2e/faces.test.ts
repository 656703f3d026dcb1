import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await changeBot({ approvalMode: "full" });
});
afterAll(() => app?.stop());

const sidebar = () => page.getByRole("complementary");
const sidebarFace = () => sidebar().locator("li [data-state]").first();
const headerFace = () => page.locator("header [data-state]").last();

async function changeBot(patch: Partial<Bot>): Promise<void> {
  await page.evaluate(async (changes) => {
    const { bots } = await (await fetch("/api/bots")).json();
    const response = await fetch(`/api/bots/${bots[0].id}`, { method: "PATCH", body: JSON.stringify(changes) });
    if (!response.ok) throw new Error(await response.text());
  }, patch);
}

async function sendMessage(text: string): Promise<void> {
  const field = page.getByRole("textbox", { name: /^Message / });
  await field.fill(text);
  await field.press("Enter");
}

/** Records an avatar's states, because some last only a moment. The returned function reads the record. */
async function watchStates(face: Locator): Promise<() => Promise<string>> {
  const shown = await face.evaluateHandle((picture) => {
    const states: (string | undefined)[] = [];
    new MutationObserver(() => states.push(picture.dataset.state)).observe(picture, {
      attributeFilter: ["data-state"],
    });
    return states;
  });
  return async () => (await shown.jsonValue()).join(" ");
}

/** Uploads a solid-colour image, or invalid bytes labelled as a PNG. */
function uploadPicture(kind: "picture" | "broken"): Promise<string> {
  return page.evaluate(async (wanted) => {
    const canvas = new OffscreenCanvas(64, 64);
    canvas.getContext("2d")?.fillRect(0, 0, 64, 64);
    const body = wanted === "picture" ? await canvas.convertToBlob() : new Blob(["x"], { type: "image/png" });
    const { path } = await (await fetch("/api/attachments", { method: "POST", body })).json();
    return `/api/attachments/${path.split("/").pop()}`;
  }, kind);
}

test("a bot's avatar shows work, a failed step, and otherwise its pinned mood", async () => {
  await changeBot({ mascotExpression: "curious" });
  const faces = await Promise.all([sidebarFace(), headerFace()].map(watchStates));
  await sendMessage("think for 2 seconds\nread `nothing.txt`\nthink for 4 seconds");
  for (const states of faces) await expect.poll(states).toMatch(/working.* sad.* curious/);
  await changeBot({ mascotExpression: null });
});

test("an uploaded avatar keeps its crop after a restart, and a broken one falls back to the mascot", async () => {
  const avatarUrl = await uploadPicture("picture");
  await changeBot({ avatarUrl, avatarCrop: "rounded" });
  const picture = () => sidebar().locator("li img").first();
  const isShown = () =>
    picture().evaluate((image: HTMLImageElement) => image.naturalWidth === 64 && image.style.borderRadius === "22%");
  await expect.poll(isShown).toBe(true);
  await app.restart();
  await page.reload();
  await expect.poll(isShown).toBe(true);
  await changeBot({ avatarUrl: await uploadPicture("broken") });
  await picture().waitFor({ state: "detached" });
  await headerFace().waitFor();
});
