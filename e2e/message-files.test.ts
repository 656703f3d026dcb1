import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { type RunningApp, startApp } from "./app";
import { scrollUp } from "./conversation";
import { ENDLESS_SVG } from "./endless-svg";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  await app.setFaults({ pace: 0 });
  page = await app.signIn();
  await page.evaluate(async () => {
    const { bots } = await (await fetch("/api/bots")).json();
    const body = JSON.stringify({ approvalMode: "full" });
    await fetch(`/api/bots/${bots[0].id}`, { method: "PATCH", body });
  });
});
afterAll(() => app?.stop());

const transcript = () => page.getByRole("log");

/** Sends a message and waits for the turn to end. */
async function sendAndWait(text: string): Promise<void> {
  const field = page.getByRole("textbox", { name: /^Message / });
  const before = await finalMessageIds();
  await field.fill(text);
  await field.press("Enter");
  await expect.poll(async () => (await finalMessageIds()).some((id) => !before.includes(id))).toBe(true);
}

async function finalMessageIds(): Promise<string[]> {
  const bots = await page.evaluate(async (): Promise<Bot[]> => (await (await fetch("/api/bots")).json()).bots);
  return bots.flatMap(({ messages }) => messages.filter(({ turnTerminal }) => turnTerminal).map(({ id }) => id));
}

async function readDownload(press: () => Promise<void>): Promise<{ name: string; text: string }> {
  const [download] = await Promise.all([page.waitForEvent("download"), press()]);
  return { name: download.suggestedFilename(), text: await readFile(await download.path(), "utf8") };
}

const link = (name: string) => transcript().getByRole("button", { name, exact: true }).last();

async function attachFile(name: string, text: string): Promise<void> {
  const picker = page.locator("[data-tour=composer] input[type=file]");
  await picker.setInputFiles({ name, mimeType: "text/csv", buffer: Buffer.from(text) });
  await page.getByRole("list", { name: "Attachments" }).getByText(name).waitFor();
}

test("a linked file downloads as the bot wrote it, even if the user attached one with the same name", async () => {
  await attachFile("report.csv", "sent,1");
  await sendAndWait("say: Thanks");
  await sendAndWait("write `report.csv`: written,2");
  await sendAndWait("run `printf odd > 'a?.txt'; printf device > CON`");
  await sendAndWait(
    "say: Take [the report](report.csv), [the odd one](a?.txt), [the device](CON) or [nothing](gone.pdf).",
  );
  expect(await readDownload(() => link("the report").click())).toEqual({ name: "report.csv", text: "written,2" });
  expect(await readDownload(() => link("the odd one").click())).toEqual({ name: "a_.txt", text: "odd" });
  expect(await readDownload(() => link("the device").click())).toEqual({ name: "_CON", text: "device" });
  await link("nothing").click();
  await transcript().getByRole("alert").getByText("gone.pdf").waitFor();

  const sent = transcript().getByRole("button", { name: "Save a copy of report.csv" }).first();
  expect(await readDownload(() => sent.click())).toEqual({ name: "report.csv", text: "sent,1" });
});

test("a file download goes on when its thread is left", async () => {
  const RAW_FILE = "**/file/raw?**";
  let letThrough = () => {};
  const held = new Promise<void>((resolve) => {
    letThrough = resolve;
  });
  await page.route(RAW_FILE, (route) => held.then(() => route.continue()));
  await Promise.all([page.waitForRequest(RAW_FILE), link("the report").click()]);
  await transcript().getByText("Saving…").waitFor();
  await page.getByRole("complementary").getByText("New thread").first().click();
  await link("the report").waitFor({ state: "detached" });
  const told = page.getByRole("status").getByText("Downloaded").waitFor(); // Visible for a few seconds only.
  expect(await readDownload(async () => letThrough())).toEqual({ name: "report.csv", text: "written,2" });
  await told;
  await page.unroute(RAW_FILE);
});

test("a video over 25 MiB is not loaded", async () => {
  await sendAndWait("run `truncate -s 26214401 long.mov`");
  await sendAndWait("say: See [the film](long.mov).");
  await link("Preview long.mov").click();
  await transcript().getByText("Preview is limited to 25 MB.").waitFor();
});

test("images in a reply resolve to the right files, load lazily and download from the viewer", async () => {
  const svgSquare = (size: number) =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><rect width="9" height="9"/></svg>`;
  await sendAndWait([41, 42, 43].map((size) => `write \`${size} px.svg\`: ${svgSquare(size)}`).join("\n"));
  const words = "Much to read before the next one.\n\n".repeat(60);
  await sendAndWait(`say:\n![first](41%20px.svg)\n\n${words}![](<42 px.svg>) ![third][3]\n\n[3]: 43%20px.svg`);
  // Reopen the thread so that it starts at the bottom, without the images that loaded during streaming.
  await page.goto("about:blank");
  const read = new Set<string>();
  page.on("request", (request) => {
    const size = /raw\?path=(\d+)/.exec(request.url())?.[1];
    if (size) read.add(size);
  });
  await page.goto(app.address);
  const reply = transcript().locator("[data-mid]").last();
  const imageWidths = () =>
    reply.locator("img").evaluateAll((all) => all.map((image) => "naturalWidth" in image && image.naturalWidth));
  await expect.poll(imageWidths).toEqual([42, 43]);
  expect(read).toEqual(new Set(["42", "43"]));
  await scrollUp(page);
  await reply.getByText("Much to read").first().scrollIntoViewIfNeeded();
  await expect.poll(imageWidths).toEqual([41, 42, 43]);

  // Other programs can't read the addresses of the page's images.
  await app.context.grantPermissions(["clipboard-read"]);
  await reply.getByText("Much to read").first().click({ clickCount: 3 });
  await reply.evaluate((element) => document.getSelection()?.selectAllChildren(element));
  const copiedImages = async () => {
    await page.keyboard.press("Control+c");
    const html = await page.evaluate(async () => {
      const [item] = await navigator.clipboard.read();
      return (await item?.getType("text/html"))?.text();
    });
    return html?.match(/(?<=<img [^>]*src=")[^,]*/g);
  };
  await expect.poll(copiedImages).toEqual(Array(3).fill("data:image/png;base64"));

  await transcript().getByRole("button", { name: "Preview attached image first" }).click();
  const saved = await readDownload(() => page.getByRole("button", { name: "Download first" }).click());
  expect(saved).toEqual({ name: "first.svg", text: svgSquare(41) });
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });

  // The images are black and transparent. A dark contrast theme must not remove the grey checkerboard behind them.
  await page.emulateMedia({ forcedColors: "active", colorScheme: "dark" });
  const ground = () =>
    reply
      .locator("img")
      .first()
      .evaluate((image) => getComputedStyle(image).backgroundImage);
  expect(await ground()).toContain("gradient");
  await page.emulateMedia({ forcedColors: null, colorScheme: null });
});

test.each([
  { width: 900, height: 300 },
  { width: 300, height: 900 },
])("a chart of $width × $height in a reply is not cropped", async ({ width, height }) => {
  const name = `chart-${width}`;
  await sendAndWait(
    `write \`${name}.svg\`: <svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"></svg>`,
  );
  await sendAndWait(`say: ![${name}](${name}.svg)`);
  const tile = link(`Preview attached image ${name}`);
  const ratio = async () => {
    const box = await tile.locator("img").boundingBox();
    return box ? box.width / box.height : 0;
  };
  await expect.poll(ratio).toBeCloseTo(width / height, 1);
  const [outer, inner] = [await tile.boundingBox(), await tile.locator("img").boundingBox()];
  expect(Math.round(inner?.width ?? 0)).toBeLessThanOrEqual(Math.round(outer?.width ?? 0));
  expect(Math.round(inner?.height ?? 0)).toBeLessThanOrEqual(Math.round(outer?.height ?? 0));
});

test("a bot's SVG opened in its own tab does not get the app's origin", async () => {
  await sendAndWait(
    'write `sly.svg`: <svg xmlns="http://www.w3.org/2000/svg"><script>localStorage.sly = 1</script></svg>',
  );
  await sendAndWait("say: ![sly](sly.svg)");
  const address = await link("Preview attached image sly").locator("img[src]").getAttribute("src");
  const tab = await app.context.newPage();
  await tab.goto(address ?? "");
  expect(await tab.evaluate(() => origin)).toBe("null");
  await tab.close();
});

test("an SVG that takes forever to draw freezes neither the app nor the SVG beside it", async () => {
  await sendAndWait(
    `write \`endless.svg\`: ${ENDLESS_SVG}\nwrite \`plain.svg\`: ${ENDLESS_SVG.replace(/<g.*<\/g>/, "")}`,
  );
  await sendAndWait("say: ![endless](endless.svg) ![plain](plain.svg)");
  await transcript().getByRole("alert").getByText("Image unavailable").waitFor();
  await link("Preview attached image plain").click();
  await page.keyboard.press("Escape");
});
