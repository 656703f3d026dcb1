import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { answerDialog, answerSaveDialog, type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { boxOf, layer, placed } from "./design-canvas";
import { panelSection } from "./design-panel";
import { type Site, serveSite } from "./website";

let app: DesignWindow;
let page: Page;
let files: DesignFiles;
let website: Site;

const CARD = { id: "card", name: "Card", type: "frame", style: placed(40, 120, 300, 200) } as const;

beforeAll(async () => {
  website = await serveSite((_request, response) => {
    response.setHeader("content-type", "text/html");
    response.end(
      `<title>Tea shop</title><body style="margin: 40px"><h1>Fresh tea</h1><p>From <a href="/hills">the hills</a>.`,
    );
  });
  app = await startDesignWindow();
  page = app.page;
  files = await app.openDesign([{ id: "home", name: "Home", tree: { children: [CARD] } }]);
});
afterAll(async () => {
  website.close();
  await app?.stop();
});

const dialog = () => page.getByRole("dialog");
const dialogButton = (name: string) => dialog().getByRole("button", { name, exact: true });
const agent = () => page.getByRole("region", { name: "Design agent" });
const boards = () => files.readManifest().pages[0]?.artboards ?? [];

/** Returns the colour at the centre of a layer on the canvas. */
async function colorOf(element: Locator): Promise<readonly number[]> {
  const { x, y, width, height } = await boxOf(element);
  const clip = { x: x + width / 2, y: y + height / 2, width: 1, height: 1 };
  return [...PNG.sync.read(await page.screenshot({ clip })).data.subarray(0, 3)];
}

test("an import that fails says why and keeps the address; one that works is an editable board", async () => {
  await page.getByRole("button", { name: "Import a website" }).click();
  const field = dialog().getByLabel("Website address");
  await expectAccessible(page);
  for (const [typed, message] of [
    ["http://127.0.0.1:1/", /didn't load/],
    ["file:///etc/passwd", /http/],
    [website.url.replace("//", "//me:secret@"), /password/],
  ] as const) {
    await field.fill(typed);
    await page.keyboard.press("Enter");
    await dialog().getByRole("alert").getByText(message).waitFor();
    expect(await field.inputValue()).toBe(typed);
  }
  await field.fill(website.url.replace("http://", ""));
  await dialog().getByRole("radio", { name: "Phone" }).click();
  await dialogButton("Import").click();
  await page.getByRole("status").getByText("Imported Tea shop").waitFor();
  await expect.poll(boards).toMatchObject([{ id: "home" }, { name: "Tea shop · Phone", width: 390, x: 880, y: 0 }]);

  const board = boards()[1]?.id ?? "";
  const heading = page.locator(`[data-design-artboard="${board}"] h1`);
  await heading.dblclick();
  await page.keyboard.press("Control+a");
  await page.keyboard.type("Old tea");
  await page.keyboard.press("Escape");
  await expect.poll(() => JSON.stringify(files.readBoard(board))).toContain("Old tea");
  await page.keyboard.press("Control+z");
  await page.keyboard.press("Control+z");
  await expect.poll(() => boards().length).toBe(1);
  await page.keyboard.press("Control+y");
  await page.keyboard.press("Control+y");
  await expect.poll(() => boards().length).toBe(2);
});

test("an uploaded fill shows on the canvas and in an exported picture", async () => {
  const picture = new PNG({ width: 1, height: 1 });
  picture.data.set([255, 0, 0, 255]);
  writeFileSync(join(app.desktop.home, "red.png"), PNG.sync.write(picture));
  writeFileSync(join(app.desktop.home, "huge.png"), Buffer.alloc(15 * 2 ** 20 + 1));
  await page.getByRole("treeitem", { name: "Card", exact: true }).click();
  const fill = panelSection(page, "Fill");
  await fill.click("Image", "radio");
  await fill.click("Upload image");
  await answerDialog(app.app, app.desktop.home, "huge.png");
  await page.getByText("That image is over 15 MB").waitFor();
  await fill.click("Upload image");
  await answerDialog(app.app, app.desktop.home, "red.png");
  const backgroundSource = () => files.readBoard("home").children?.[0]?.style["background-image"];
  await expect
    .poll(backgroundSource)
    .toMatch(/^url\(https:\/\/pictures\.orvane\.localhost\/uploads\/[\w-]{32}\.png\)$/);
  await expect.poll(() => colorOf(layer(page, "card"))).toEqual([255, 0, 0]);

  await page.getByRole("button", { name: "Export Card", exact: true }).click();
  const file = await answerSaveDialog(app);
  await page.getByRole("status").getByText("Exported Card as PNG").waitFor();
  expect([...PNG.sync.read(readFileSync(file)).data.subarray(0, 3)]).toEqual([255, 0, 0]);
});

test("a generated picture lands in its frame once the image service is connected, whose key stays secret", async () => {
  const generateImage = async () => {
    await page.getByRole("treeitem", { name: "Card", exact: true }).click({ button: "right" });
    await page.getByRole("menuitem", { name: "Generate an image…" }).click();
    await dialog().getByLabel("Describe the image").fill("Mountains at dawn");
    await page.keyboard.press("Enter");
    await dialog().waitFor({ state: "detached" });
    await agent().getByRole("button", { name: "Send" }).waitFor({ timeout: 90_000 });
  };
  const before = files.readBoard("home");
  await generateImage();
  await agent().getByText("Quarnel isn't connected to this project, so I changed nothing.").waitFor();
  expect(files.readBoard("home")).toEqual(before);

  await page.getByRole("button", { name: /Pick an Orvane project/ }).click();
  await page.getByRole("menuitemradio", { name: "Juno" }).click();
  await page.getByRole("button", { name: "Design settings" }).click();
  await dialogButton("Connections").click();
  const key = await createServiceKey();
  await dialog().getByLabel("Quarnel API key").fill(key);
  await page.keyboard.press("Enter");
  await dialog().getByText("Studio plan").waitFor();
  await expectAccessible(page);
  await page.keyboard.press("Escape");

  await generateImage();
  await expect
    .poll(() => files.readBoard("home").children?.[0]?.children)
    .toMatchObject([{ type: "image", src: expect.stringMatching(/^assets\/mountains-at-dawn-\w{4}\.png$/) }]);
  await agent()
    .getByRole("img", { name: /^mountains-at-dawn/ })
    .waitFor();
  const seen = await page.evaluate(() => document.documentElement.outerHTML + JSON.stringify({ ...localStorage }));
  expect(seen + app.app.output()).not.toContain(key);
});

/** Creates a service key on the platform's web site, as the user would in their browser. */
async function createServiceKey(): Promise<string> {
  const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(app.app.output()) ?? [];
  const { origin } = new URL(outbox);
  const postForm = (path: string, form: Record<string, string>, cookie = "") =>
    fetch(origin + path, {
      method: "POST",
      headers: { origin, cookie },
      body: new URLSearchParams(form),
      redirect: "manual",
    });
  await postForm("/auth/sign-in", { email });
  const mails = await fetch(outbox, { headers: { accept: "application/json" } });
  const [{ code }] = await mails.json();
  const signedIn = await postForm("/auth/sign-in", { email, code });
  const proof = /"(orvane-web-proof)", "([\w-]+)"/.exec(await signedIn.text());
  const cookie = signedIn.headers
    .getSetCookie()
    .find((text) => text.startsWith("orvane-web="))
    ?.split(";")[0];
  const page = await postForm("/quarnel/integrations", { [proof?.[1] ?? ""]: proof?.[2] ?? "" }, cookie);
  return /qn_live_[\w-]+/.exec(await page.text())?.[0] ?? "";
}

test("everything is there after a restart", async () => {
  app.app.quit();
  await app.app.ended;
  const restarted = await app.desktop.start();
  page = await restarted.page();
  await page.getByRole("treeitem", { name: "Tea shop · Phone" }).waitFor();
  await page.getByRole("treeitem", { name: "Generated image" }).waitFor();
  await page.getByRole("treeitem", { name: "Generated image" }).click();
  await page.keyboard.press("Delete");
  await agent().getByRole("button", { name: "Collapse" }).click(); // The panel covers the card.
  await expect.poll(() => colorOf(layer(page, "card"))).toEqual([255, 0, 0]);
});
