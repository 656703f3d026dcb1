import { readFile } from "node:fs/promises";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import type { Group } from "../src/lib/records/group";
import type { Routine } from "../src/lib/records/routine";
import { expectAccessible } from "./accessibility";
import { enterCode, type RunningApp, signInWithCode, signUpOnWebSite, startApp } from "./app";
import { callApi, expectReply } from "./conversation";
import { openDesktop } from "./desktop";
import { canShowWindows } from "./display";
import { restingBox } from "./resting-box";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app?.stop());

interface Everything {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  readonly sections: readonly string[];
  readonly routines: readonly Routine[];
}

async function readEverything(at = page): Promise<Everything> {
  const [all, automations] = await Promise.all([callApi(at, "GET", "/api/bots"), callApi(at, "GET", "/api/routines")]);
  return { ...all, ...automations } as unknown as Everything;
}

async function openRecipes(at = page): Promise<Locator> {
  await at.getByRole("button", { name: "New or share" }).click();
  await at.getByRole("menuitem", { name: "Recipes" }).click();
  return at.getByRole("dialog");
}

async function addTeam(dialog: Locator): Promise<void> {
  await dialog.getByRole("button", { name: "Add team" }).click();
  await dialog.page().getByText("added · existing bots and chats kept").waitFor();
  await dialog.waitFor({ state: "detached" }); // The notice may belong to an earlier import.
}

const fileOf = (name: string, content: unknown) => ({
  name,
  mimeType: "application/octet-stream",
  buffer: Buffer.from(typeof content === "string" ? content : JSON.stringify(content)),
});
const recipeOf = (fields: object) => ({
  format: "opennibb.package",
  version: 1,
  package: { id: "desk", name: "Desk", agents: [{ key: "ann", name: "Ann" }], ...fields },
});

test("a recipe of the catalogue becomes a new team, and a second import numbers its names", async () => {
  const before = await readEverything();
  const dialog = await openRecipes();
  await dialog.getByText("Newsletter desk").waitFor();
  await expectAccessible(page);
  await dialog.getByRole("searchbox", { name: "Search recipes" }).fill(" CHECK the facts ");
  await dialog.getByText("One-person studio").waitFor({ state: "detached" });
  await dialog.getByRole("button", { name: "Load Newsletter desk" }).click();
  await dialog.getByText("1 group chat", { exact: true }).waitFor();
  await expectAccessible(page);
  await page.keyboard.press("Escape"); // Closes only the preview.
  await dialog.getByRole("button", { name: "Load Newsletter desk" }).click();
  await dialog.getByText("Nell").waitFor();
  expect(await readEverything()).toMatchObject({ bots: { length: before.bots.length }, groups: before.groups });

  // The preview keeps the names while the import is creating the bots.
  let finish = () => {};
  const isChecked = new Promise<void>((resolve) => {
    finish = resolve;
  });
  await page.route(/\/triggers$/, async (route) => {
    await isChecked;
    await route.fallback();
  });
  const descriptionForTeam = page.waitForRequest(
    (request) => request.method() === "PUT" && request.postDataJSON()?.opencode?.description === "Editor",
  );
  await dialog.getByRole("button", { name: "Add team" }).click();
  await descriptionForTeam;
  await page.locator("[data-sidebar-bot-row]", { hasText: "Nell" }).waitFor();
  await dialog.getByText("Your 2 existing bots and their conversations stay unchanged.").waitFor();
  expect(await dialog.getByText(/New copy of|Nell 2/).count()).toBe(0);
  finish();
  await page.getByText("added · existing bots and chats kept").waitFor();
  await dialog.waitFor({ state: "detached" });
  await page.unroute(/\/triggers$/);

  const after = await readEverything();
  expect(after.sections).toContain("Newsletter desk");
  const nell = after.bots.find(({ name }) => name === "Nell");
  expect(nell).toMatchObject({ color: "purple", mascotBody: "squircle" });
  expect(after.groups).toMatchObject([{ name: "Newsroom", section: "Newsletter desk", memberIds: { length: 3 } }]);
  expect(after.routines).toMatchObject([{ name: "Plan the issue", enabled: false }]);
  for (const { id, name, soul } of before.bots) {
    expect(after.bots.find((bot) => bot.id === id)).toMatchObject({ name, ...(soul && { soul }) });
  }
  await page.getByRole("textbox", { name: "Message Nell" }).waitFor();
  await expectReply(page, "hello", "Nell, editor");

  const again = await openRecipes();
  await again.getByRole("button", { name: "Load Newsletter desk" }).click();
  await again.getByText("New copy of Nell").waitFor();
  await addTeam(again);
  const { bots } = await readEverything();
  expect(bots.find(({ name }) => name === "Nell 2")?.section).toBe("Newsletter desk 2");
});

test("if the platform refuses a step, the reason shows and nothing of the import is left", async () => {
  const before = await readEverything();
  await page.route(/\/triggers$/, (route) =>
    route.request().method() === "POST"
      ? route.fulfill({ status: 409, json: { message: "No more routines" } })
      : route.fallback(),
  );
  onTestFinished(() => page.unroute(/\/triggers$/));
  const dialog = await openRecipes();
  await dialog.getByRole("button", { name: "Load Launch crew" }).click();
  const size = page.viewportSize();
  await page.setViewportSize({ width: 390, height: 700 }); // shorter than the list of the team's members
  await dialog.getByRole("button", { name: "Add team" }).click();
  const reason = await restingBox(dialog.getByRole("alert").getByText("No more routines"));
  expect(reason.y + reason.height).toBeLessThan(700);
  if (size) await page.setViewportSize(size);
  const after = await readEverything();
  const namesOf = ({ bots, groups, sections, routines }: Everything) => ({
    sections,
    names: [bots, groups, routines].map((list) => list.map(({ name }) => name)),
  });
  expect(namesOf(after)).toEqual(namesOf(before));

  // Simulate an outage during the import. The notice then lists the bots that could not be removed.
  await page.unroute(/\/triggers$/);
  await page.route(/\/triggers$/, async (route) => {
    if (route.request().method() === "POST") await app.setFaults({ drop: ["/v1/projects"] });
    return route.fallback();
  });
  await dialog.getByRole("button", { name: "Add team" }).click();
  await dialog.getByRole("alert").getByText("these new bots could not be removed").waitFor();
  await app.setFaults({});
  const left = (await readEverything()).bots.filter(({ id }) => !before.bots.some((bot) => bot.id === id));
  const error = await dialog.getByRole("alert").innerText();
  expect(left.filter(({ name }) => error.includes(name))).toHaveLength(left.length);
  expect(left).not.toEqual([]);
  for (const { id } of left) await callApi(page, "DELETE", `/api/bots/${id}`);
  await dialog.getByRole("button", { name: "Close recipes" }).click();
});

test("files and links show a preview or the precise reason, and the newest choice wins", async () => {
  const dialog = await openRecipes();
  await dialog.getByRole("tab", { name: "Import" }).click();
  const picker = dialog.locator("input[type=file]");
  const expectRefusal = async (content: unknown, reason: string, name = "team.json") => {
    await picker.setInputFiles(fileOf(name, content));
    await dialog.getByRole("alert").getByText(reason).waitFor();
  };
  await expectRefusal("{", "That backup or team file is not valid JSON.");
  await expectRefusal("# Notes", "This Markdown is missing its Tessary frontmatter.", "notes.MD");
  await expectRefusal({ format: "opennibb.backup", version: 2 }, "Invalid backup: version:");

  await picker.setInputFiles(
    fileOf("old.json", { format: "opennibb.team", version: 2, team: { name: "Old", members: [{ name: "Al" }] } }),
  );
  await dialog.getByText("Only roles and appearance are loaded.").waitFor();
  await dialog.getByRole("button", { name: "Add team" }).click();
  await dialog.getByRole("alert").getByText("This is not a bot recipe.").waitFor();
  await dialog.getByRole("button", { name: "Back to recipes" }).click();

  const link = dialog.getByLabel("Recipe link");
  await link.fill("https://example.com/team.md");
  await link.press("Enter");
  await dialog.getByRole("alert").getByText("Paste an Orvane recipe link or a public GitHub .md file.").waitFor();

  let releaseLink = () => {};
  const fileChosen = new Promise<void>((resolve) => {
    releaseLink = resolve;
  });
  await page.route("https://raw.githubusercontent.com/ann/bots/main/desk.json", async (route) => {
    await fileChosen;
    await route.fulfill({ json: recipeOf({ name: "From GitHub" }), headers: { "access-control-allow-origin": "*" } });
  });
  await link.fill("https://github.com/ann/bots/blob/main/desk.json");
  await link.press("Enter");
  await picker.setInputFiles(fileOf("desk.json", recipeOf({ name: "From a file" })));
  await dialog.getByRole("heading", { name: "From a file" }).waitFor();
  const answered = page.waitForResponse(/desk\.json$/);
  releaseLink();
  await (await answered).finished();
  await dialog.getByRole("button", { name: "Back to recipes" }).click();
  await link.press("Enter");
  await dialog.getByRole("heading", { name: "From GitHub" }).waitFor();
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
});

test("a team that is shared right after a reload arrives whole in another account", async () => {
  await page.reload();
  await page.getByRole("button", { name: "Newsletter desk", exact: true }).click({ button: "right" });
  const downloading = page.waitForEvent("download");
  await page.getByRole("menuitem", { name: /^Share as a recipe/ }).click();
  const download = await downloading;
  expect(download.suggestedFilename()).toBe("newsletter-desk.recipe.json");
  const file = fileOf("team.json", await readFile(await download.path(), "utf8"));

  const device = await app.browser.newContext({ viewport: { width: 1100, height: 750 } });
  const other = await device.newPage();
  await signUpOnWebSite(other, "bea@orvane.local", app);
  await other.getByRole("link", { name: "Open the app" }).click();
  await signInWithCode(other, "bea@orvane.local", app.outbox);
  const dialog = await openRecipes(other);
  await dialog.getByRole("tab", { name: "Import" }).click();
  await dialog.locator("input[type=file]").setInputFiles(file);
  await addTeam(dialog);

  const [shared, received] = [await readEverything(), await readEverything(other)];
  const { bulletin } = shared.groups.at(-1) ?? {};
  expect(received.groups).toMatchObject([{ name: "Newsroom", bulletin, defaultResponder: { kind: "member" } }]);
  for (const { id, name, title } of shared.bots.filter(({ section }) => section === "Newsletter desk")) {
    const { soul } = (await callApi(page, "GET", `/api/bots/${id}`)).bot;
    const copy = received.bots.find((bot) => bot.name === name);
    expect(copy).toMatchObject({ title, section: "Newsletter desk" });
    expect(copy?.soul?.split("\n")).toEqual(expect.arrayContaining((soul ?? "?").split("\n")));
  }
  await device.close();
});

test("with Rooms on, a recipe's rooms are cloud rooms with their lead and instructions", async () => {
  const juno = (await readEverything()).bots.find(({ name }) => name === "Juno");
  await callApi(page, "POST", "/api/cloud-rooms/features", { botIds: [juno?.id] });
  await page.reload();
  await page.getByRole("region", { name: "Rooms" }).waitFor();
  const dialog = await openRecipes();
  await dialog.getByRole("button", { name: "Load Newsletter desk" }).click();
  await dialog.getByText("its rooms are set up for you in Rooms").waitFor();
  await addTeam(dialog);
  await page.getByRole("main").getByRole("heading", { level: 1, name: "newsroom" }).waitFor();
  const { rooms } = (await callApi(page, "GET", "/api/cloud-rooms")) as unknown as {
    rooms: { room_id: string; project_id: string }[];
  };
  const response = await callApi(page, "GET", `/api/cloud-rooms/${rooms[0]?.project_id}/${rooms[0]?.room_id}`);
  expect(response).toMatchObject({
    room: { instructions: expect.stringContaining("One message, one topic."), responder: { kind: "member" } },
  });
});

test("the project scout shows only the newest of two overlapping results, and creates the team that it suggests", async () => {
  const context = await app.browser.newContext();
  onTestFinished(() => context.close());
  const gallery = await context.newPage();
  await gallery.addInitScript(() => {
    window.vyr = { platform: "linux", pickFolder: async () => "/work/picked" };
  });
  await gallery.goto(`${app.address}/gallery?screen=project-scout`);
  const dialog = gallery.getByRole("dialog", { name: "Recipes" });
  const folder = dialog.getByLabel("Project folder to scout");
  const searchFolder = async (path: string) => {
    await folder.fill(path);
    await folder.press("Enter");
  };
  await searchFolder("notes");
  await dialog.getByRole("alert").getByText("Enter the full path of a folder.").waitFor();
  await dialog.getByRole("button", { name: "Browse" }).click();
  await dialog.getByRole("heading", { name: "picked" }).waitFor();

  await gallery.evaluate(() => window.galleryServer?.setFaults({ delayMs: 2000, only: "slow" }));
  await searchFolder("/work/slow");
  await searchFolder("/work/quick");
  await dialog.getByRole("heading", { name: "quick" }).waitFor();
  // This response arrives after that of the slower search.
  await gallery.evaluate(() => fetch("/api/teams/scout?cwd=/slow"));
  expect(await dialog.getByRole("heading", { level: 3 }).allTextContents()).toContain("quick");
  await dialog.getByRole("button", { name: "Scout", exact: true }).waitFor();

  await dialog.getByRole("checkbox", { name: "Press desk" }).check();
  await expectAccessible(gallery);
  await dialog.getByLabel("Group chat name").fill("Web crew");
  await gallery.evaluate(() => window.galleryServer?.setFaults({ refuse: "writes" }));
  await dialog.getByRole("button", { name: "Create group chat" }).click();
  await dialog.getByRole("alert").getByText("The scripted server refused this request.").waitFor();
  await gallery.evaluate(() => window.galleryServer?.setFaults({}));
  await dialog.getByRole("button", { name: "Create group chat" }).click();
  await gallery.getByText("Web crew: 4 bots").waitFor();
  await dialog.waitFor({ state: "detached" });
});

test.skipIf(!canShowWindows)("an install link shows its recipe, also one that starts the app", async () => {
  const installLink = (url: string) => `orvanebot://install?url=${encodeURIComponent(url)}`;
  const desktop = await openDesktop();
  onTestFinished(() => desktop.stop());
  const missing = "http://127.0.0.1:3000/recipes/missing";
  const started = await desktop.start(installLink(missing));
  const window = await started.page();
  await window.getByLabel("Email").waitFor();
  await enterCode(window, "alex@orvane.local", /mail: (\S+)\)/.exec(started.output())?.[1] ?? "");
  const dialog = window.getByRole("dialog");
  await expect.poll(() => dialog.getByLabel("Recipe link").inputValue()).toBe(missing);
  await dialog.getByRole("alert").waitFor();

  const outbox = /mail: (\S+)\)/.exec(started.output())?.[1] ?? "";
  await desktop.start(installLink(`${new URL(outbox).origin}/recipes/study-circle`));
  await dialog.getByRole("heading", { name: "Study circle" }).waitFor();
  await dialog.getByRole("button", { name: "Add team" }).waitFor();
});
