import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { ScriptedCodeApp } from "../src/gallery/code-remote/scripted-code-app";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

const button = (place: Page | Locator, name: string | RegExp) => place.getByRole("button", { name, exact: true });
const tapClose = (page: Page) => button(page, "Close").last().tap();
const composer = (page: Page) => page.getByLabel("Message this agent");
const dialog = (page: Page, name: string) => page.getByRole("dialog", { name });

/** Opens the remote control on a phone. It is connected to a scripted computer with chats in every state. */
async function openRemote(): Promise<Page> {
  const phone = await app.browser.newContext({
    viewport: { width: 390, height: 780 },
    hasTouch: true,
    isMobile: true,
    reducedMotion: "reduce",
  });
  onTestFinished(() => phone.close());
  const page = await phone.newPage();
  await page.goto(`${app.address}/gallery?screen=code-remote`);
  await page.getByText("Needs you · 3").waitFor();
  return page;
}

async function openChat(page: Page, title: string): Promise<void> {
  await page.getByRole("button", { name: title }).tap();
  await page.getByRole("heading", { name: title }).waitFor();
  await page.getByText("● Live").waitFor();
}

function changeComputer(page: Page, changes: Partial<ScriptedCodeApp>): Promise<unknown> {
  return page.evaluate((changes) => Object.assign(window.scriptedCodeApp ?? {}, changes) && null, changes);
}

/** Waits for the commands of one kind that the computer has received, without their ids and times. */
const expectCommands = (page: Page, kind: string) =>
  expect.poll(() =>
    page.evaluate(
      (kind) => window.scriptedCodeApp?.commands.flatMap(({ id, ts, nonce, ...own }) => (own.kind === kind ? own : [])),
      kind,
    ),
  );

test("permission and questions are answered from the phone, and the list follows", async () => {
  const page = await openRemote();
  await expectAccessible(page);

  await openChat(page, "Write the release notes");
  await expectAccessible(page);
  await button(page, "Allow once").tap();
  await page.getByRole("region", { name: "Write a file" }).waitFor({ state: "detached" });
  await expectCommands(page, "permission").toEqual([
    { kind: "permission", agentId: "release", requestId: "write-notes", optionId: "allow" },
  ]);

  await button(page, "Back").tap();
  await openChat(page, "Plan the database migration");
  await expectAccessible(page);
  const send = button(page, "Send answer");
  await button(page, /^Yes, at night/).tap();
  expect(await send.isDisabled()).toBe(true);
  await button(page, "legacy_id").tap();
  await page.getByLabel("Or type your own answer").last().fill("owner");
  await send.tap();
  await page.getByText("Keep: legacy_id, owner").waitFor();
  const answers = { Downtime: "Yes, at night", Keep: "legacy_id, owner" };
  await expectCommands(page, "answer").toMatchObject([{ requestId: "how-to-migrate", answers }]);

  await button(page, "Back").tap();
  await page.getByText("Needs you · 1").waitFor();
});

test("a running chat is stopped, and its approval mode is changed", async () => {
  const page = await openRemote();
  await openChat(page, "Fix the sign-in redirect");
  await button(page, "2 earlier steps").tap();
  await page.getByText("src/session/renew.ts").waitFor();

  await button(page, "Allow edits").tap();
  await expectAccessible(page);
  await button(dialog(page, "Approvals for this chat"), "Plan only").tap();
  await button(page, "Plan only").waitFor();

  await composer(page).fill("Then open a pull request");
  await button(page, "Send").tap();
  await page.getByText("Waits for the current turn to end").waitFor();
  await button(page, "Stop").tap();
  await page.getByText("Stopped from the phone").waitFor();
  await page.getByText("Done. All tests pass.").waitFor();
  await button(page, "Stop").waitFor({ state: "detached" });
});

test("photos are sent upright and without black areas", async () => {
  const page = await openRemote();
  await openChat(page, "New start page");
  const [upright, transparent] = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 2000, height: 1000 });
    canvas.getContext("2d")?.fillRect(0, 0, 1, 1);
    return ["image/jpeg", "image/png"].map((type) => canvas.toDataURL(type).replace(/^.*,/, ""));
  });
  const picker = page.locator("input[type=file]");
  const clear = { name: "clear.png", mimeType: "image/png", buffer: Buffer.from(transparent ?? "", "base64") };
  await picker.setInputFiles([
    { name: "rotated.jpg", mimeType: "image/jpeg", buffer: rotateJpeg(Buffer.from(upright ?? "", "base64")) },
    clear,
    { name: "notes.txt", mimeType: "text/plain", buffer: Buffer.from("No photo") },
  ]);
  const photos = page.getByRole("list", { name: "Attached photos" }).locator("img");
  await photos.nth(1).waitFor();
  const seen = await photos.evaluateAll((images) =>
    Promise.all(
      images.map(async (image) => {
        if (!(image instanceof HTMLImageElement)) return undefined;
        await image.decode();
        const { naturalWidth: width, naturalHeight: height } = image;
        const canvas = Object.assign(document.createElement("canvas"), { width, height });
        const context = canvas.getContext("2d");
        context?.drawImage(image, 0, 0);
        return { width, height, middle: context?.getImageData(width / 2, height / 2, 1, 1).data[0] };
      }),
    ),
  );
  expect(seen).toEqual([
    { width: 800, height: 1600, middle: 0 },
    { width: 1600, height: 800, middle: 255 },
  ]);

  await picker.setInputFiles({ name: "broken.png", mimeType: "image/png", buffer: Buffer.from("No photo") });
  await page.getByText("That photo couldn't be read").waitFor();
  await button(page, "Send").tap();
  await page.getByText("See the attached photos.").waitFor();
  await expectCommands(page, "send").toMatchObject([{ text: "See the attached photos.", images: [{}, {}] }]);

  await picker.setInputFiles([clear, clear, clear, clear, clear]);
  await page.getByText("Send up to 4 photos at a time").waitFor();
  await expect.poll(() => photos.count()).toBe(4);
});

test("a message that does not get through comes back, and the chat recovers by itself", async () => {
  const page = await openRemote();
  await openChat(page, "New start page");
  await composer(page).fill("a".repeat(8001));
  await button(page, "Send").tap();
  await page.getByText("Messages from the phone are limited to 8000 characters").waitFor();
  await expect.poll(() => composer(page).inputValue()).toHaveLength(8001);

  await changeComputer(page, { trouble: "offline" });
  await composer(page).fill("Make it blue");
  await button(page, "Send").tap();
  await page.getByText("Computer offline · reconnecting…").waitFor();
  await expect.poll(() => composer(page).inputValue()).toBe("Make it blue");
  await page.getByText("The new start page is ready to look at.").waitFor();
  await expectAccessible(page);

  await changeComputer(page, { trouble: "broken" });
  await page.getByText("A file from the computer failed its integrity check and was ignored.").waitFor();
  await changeComputer(page, { trouble: undefined });
  await page.getByText("● Live").waitFor();
  await button(page, "Send").tap();
  await page.getByText("Done. All tests pass.").waitFor();
});

test("files, pages and images of the computer open, and Back closes one screen after the other", async () => {
  const page = await openRemote();
  await openChat(page, "New start page");
  await page.evaluate(() => localStorage.setItem("of-the-app", "1"));
  await button(page, /^Page on your computer/).tap();
  const frame = page.frameLocator("iframe");
  await frame.getByText("Storage: 0 keys").waitFor();
  await expectAccessible(page);
  await page.getByRole("radio", { name: "Code" }).tap();
  await page.getByRole("region", { name: "Source" }).getByText("<title>Harbour</title>").waitFor();
  await tapClose(page);
  await page.getByRole("link", { name: "http://localhost:4321/start" }).tap();
  await frame.getByText("Storage: 0 keys").waitFor();
  await tapClose(page);

  await button(page, "Files (3)").tap();
  await button(dialog(page, "Files in this chat"), /^NOTES.md/).tap();
  await page.getByText("The photo loads first").waitFor();
  await tapClose(page);
  const inChat = button(page, "Open The new start page").locator("img");
  const inViewer = dialog(page, "start-page.png").getByRole("img");
  // Without the checkerboard, black lines of a transparent image would be invisible on the black page.
  const groundOf = (image: Locator) => image.evaluate((element) => getComputedStyle(element).backgroundImage);
  expect(await groundOf(inChat)).toContain("gradient");
  await inChat.tap();
  expect(await groundOf(inViewer)).toContain("gradient");

  // Escape has the same effect as the phone's back button.
  await page.keyboard.press("Escape");
  await dialog(page, "start-page.png").waitFor({ state: "detached" });
  await page.keyboard.press("Escape");
  await page.getByText("Needs you · 3").waitFor();
  await page.keyboard.press("Escape");
  await dialog(page, "Orvane Code").waitFor({ state: "detached" });
});

test("what came since the last visit is marked, and the computer can open a chat on the phone", async () => {
  const page = await openRemote();
  await openChat(page, "New start page");
  await button(page, "Back").tap();
  await page.getByText("Needs you · 3").waitFor();
  await page.evaluate(() => {
    window.scriptedCodeApp?.updateChat("start-page", [{ k: "assistant", text: "One more thing." }]);
  });
  await changeComputer(page, { focus: { agentId: "start-page", at: "1" } });
  await page.getByRole("heading", { name: "New start page" }).waitFor();
  await page.getByText("New since you left").waitFor();
  await button(page, "Back").tap();
  await page.getByText("Needs you · 3").waitFor();
  await page.reload();
  await page.getByText("Needs you · 3").waitFor();
});

test("the home shows waiting requests, and a scanned code pairs anew", async () => {
  const page = await openRemote();
  await tapClose(page);
  await button(page, "Orvane Code 2 waiting").waitFor();
  await button(page, "Scan a pairing code").tap();
  await page.getByText("Pair with Studio PC?").waitFor();
  await expectAccessible(page);
  await button(page, "Pair").tap();
  await page.getByText("Needs you · 3").waitFor();

  await changeComputer(page, { trouble: "new code" });
  await page.getByText("Orvane Code has a new pairing code.").waitFor();
  await button(page, "Unpair").tap();
  await button(dialog(page, "Unpair this phone?"), "Unpair").tap();
  const link = page.getByLabel("Pairing link");
  await link.fill("orvanebot://ide-pair?v=1");
  expect(await button(page, "Pair").isDisabled()).toBe(true);
});

/** Adds EXIF data to a JPEG which says that the camera was rotated by 90 degrees. */
function rotateJpeg(jpeg: Buffer): Buffer {
  const exif = "ffe10022457869660000" + "49492a0008000000" + "0100" + "120103000100000006000000" + "00000000";
  return Buffer.concat([jpeg.subarray(0, 2), Buffer.from(exif, "hex"), jpeg.subarray(2)]);
}
