import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import type { Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { placed } from "./design-canvas";

let app: DesignWindow;
let page: Page;
let platform: string;

beforeAll(async () => {
  app = await startDesignWindow();
  page = app.page;
  platform = /http:\/\/127\.0\.0\.1:\d+/.exec(app.app.output())?.[0] ?? "";
});
afterAll(() => app?.stop());

const SEARCH = "/v1/design/inspiration/search";
const setFaults = (faults: object) => fetch(`${platform}/faults`, { method: "POST", body: JSON.stringify(faults) });
const panel = () => page.getByRole("region", { name: "Inspiration" });
const field = () => page.getByLabel("Search Mobbin");
const results = () => panel().getByRole("listitem").getByRole("button");
const agent = () => page.getByRole("region", { name: "Design agent" });
const dialogButton = (name: string) => page.getByRole("dialog").getByRole("button", { name, exact: true });

async function openDesign(): Promise<DesignFiles> {
  const title = { id: "title", name: "Headline", text: "Headline", style: placed(40, 40, 300, 60) };
  const files = await app.openDesign([{ id: "home", name: "Home", tree: { children: [title] } }]);
  await agent().getByPlaceholder("Ask the agent").waitFor();
  return files;
}

async function searchFor(words: string): Promise<void> {
  await field().fill(words);
  await page.keyboard.press("Enter");
}

test("a search shows results and loads more without doubles, and a late answer is not shown on another tab", async () => {
  await openDesign();
  await page.keyboard.press("i");
  await expectAccessible(page);
  await searchFor("sign in");
  await panel().getByText("24 screens for “sign in”").waitFor();
  await expectAccessible(page);
  await setFaults({ refuse: { [SEARCH]: 429 } });
  await panel().getByRole("button", { name: "Load more" }).click();
  await panel().getByText("Too many searches. Wait a minute and try again.").waitFor();
  expect(await results().count()).toBe(24);
  await setFaults({});
  await panel().getByRole("button", { name: "Load more" }).click();
  await expect.poll(() => results().count()).toBeGreaterThan(24);
  const names = await results().allInnerTexts();
  expect(new Set(names).size).toBe(names.length);

  await setFaults({ delay: { [SEARCH]: 1500 } });
  await searchFor("profile");
  await panel().getByRole("tab", { name: "Sections" }).click();
  await fetch(`${platform}${SEARCH}`, { method: "POST" }); // This response arrives after that of the later search.
  await setFaults({ refuse: { [SEARCH]: 429 } });
  expect(await results().count()).toBe(0);
  expect(await field().inputValue()).toBe("profile");
  await page.keyboard.press("Enter");
  await panel().getByText("Too many searches. Wait a minute and try again.").waitFor();
  await setFaults({});
  await searchFor("pricing");
  await panel().getByText("sections for “pricing”").waitFor();

  await page.keyboard.press("Escape");
  await panel().waitFor({ state: "detached" });
});

test("shortcuts work after Inspiration was opened with the mouse and closed with Escape", async () => {
  await openDesign();
  await page.getByRole("button", { name: /^Inspiration:/ }).click();
  await field().click();
  await page.keyboard.press("Escape");
  await panel().waitFor({ state: "detached" });
  await page.keyboard.press("h");
  await page.getByRole("button", { name: "Hand (H)", pressed: true }).waitFor({ timeout: 5000 });
  await page.keyboard.press("v");
});

test("a flow is rebuilt as boards side by side", async () => {
  const files = await openDesign();
  await page.keyboard.press("i");
  await panel().getByRole("tab", { name: "Flows" }).click();
  await searchFor("checkout");
  await results().first().click();
  await dialogButton("Step 2").click();
  await expectAccessible(page);
  await dialogButton("Recreate the flow").click();
  await panel().waitFor({ state: "detached" });
  await agent().getByRole("button", { name: "Undo all" }).waitFor({ timeout: 120_000 });

  const boards = files.readManifest().pages[0]?.artboards.slice(1) ?? [];
  expect(boards.map(({ name, x, y }) => [name, x, y])).toEqual(
    [1, 2, 3, 4].map((number) => [`Sample · Bakery · Checkout ${number}`, 880 + (number - 1) * 470, 0]),
  );
  const spaceAboveChat = async () => {
    const shown = await page.locator(`[data-design-artboard="${boards[0]?.id}"]`).boundingBox();
    const chat = await agent().boundingBox();
    return (chat?.y ?? Number.NaN) - (shown?.y ?? 0) - (shown?.height ?? Number.NaN);
  };
  await expect.poll(spaceAboveChat).toBeGreaterThan(0);
  const first = files.readBoard(boards[0]?.id ?? "");
  expect(first.style["background-color"]).toBe("#fafaf8");
  const button = { left: "24px", width: "342px", height: "48px", "background-color": "#c8663a" };
  expect(first.children).toContainEqual(expect.objectContaining({ style: expect.objectContaining(button) }));
});

test("a screen goes into the prompt, and onto a board", async () => {
  const files = await openDesign();
  const openFirst = async () => {
    await page.getByRole("button", { name: /^Inspiration:/ }).click();
    await searchFor("sign in");
    await results().first().click();
  };
  await openFirst();
  await dialogButton("Use in a prompt").click();
  await agent().getByRole("img", { name: "Sample · Bakery sign in" }).waitFor();

  await openFirst();
  await dialogButton("Add as an image").click();
  await panel().waitFor({ state: "detached" });
  await expect
    .poll(() => files.readBoard("home").children?.at(-1))
    .toMatchObject({ type: "image", src: "assets/Sample-Bakery-sign-in.png", style: { left: "40px", top: "40px" } });
});

test("with a key of its own, the app asks the service directly, and the key reaches neither page nor log", async () => {
  const key = "secret-0123456789abcdef";
  const asked: unknown[] = [];
  const picture = new PNG({ width: 1, height: 1 });
  picture.data.set([255, 0, 0, 255]);
  const service = createServer(async (request, response) => {
    asked.push([request.url, request.headers.authorization, ((await json(request)) as { query: string }).query]);
    const image_url = `data:image/png;base64,${PNG.sync.write(picture).toString("base64")}`;
    response.end(JSON.stringify({ screens: [{ id: 1, app_name: "Own result", image_url }] }));
  });
  await new Promise<void>((resolve) => service.listen(0, "127.0.0.1", resolve));
  const { port } = service.address() as AddressInfo;

  await openDesign();
  app.app.quit();
  await app.app.ended;
  app.desktop.environment.ORVANE_MOBBIN_API_URL = `http://127.0.0.1:${port}/api/v1/`;
  app.desktop.environment.ORVANE_MOBBIN_API_SECRET = key;
  const restarted = await app.desktop.start();
  page = await restarted.page();
  await page.locator("[data-design-artboard]").first().waitFor();
  await page.getByRole("button", { name: /^Inspiration:/ }).click();
  await searchFor("anything");
  await panel().getByText("Own result").waitFor();
  expect(asked).toEqual([["/api/v1/screens/search", `Bearer ${key}`, "anything"]]);
  const seen = await page.evaluate(async () => {
    const secret = await window.vyr?.orvane?.getSecret("design.mobbin-api-secret");
    return [document.documentElement.outerHTML, JSON.stringify({ ...localStorage }), secret].join("\n");
  });
  expect(`${seen}\n${restarted.output()}`).not.toContain(key);
  service.close();
});
