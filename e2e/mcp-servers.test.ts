import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { Faults } from "../src/gallery/server/scripted-server";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi } from "./conversation";
import { dispatchToStore } from "./page-store";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

const SECRET = "only-the-server-knows";

async function openGallery(): Promise<Page> {
  const context = await app.browser.newContext();
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await page.goto(`${app.address}/gallery?screen=mcp-servers`);
  await row(page, "github").waitFor();
  return page;
}

const setFaults = (page: Page, faults: Faults) =>
  page.evaluate((faults) => window.galleryServer?.setFaults(faults), faults);
const requestsOf = (page: Page, line: string) =>
  page.evaluate((line) => window.galleryServer?.requests.filter((request) => request === line).length, line);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const row = (page: Page, name: string) =>
  page.getByRole("listitem").filter({ has: page.getByText(name, { exact: true }) });
const alert = (page: Page, text: string) => page.getByRole("alert").getByText(text);

/** Fills the open editor's fields by label, and saves. */
async function saveServer(page: Page, fields: Readonly<Record<string, string>>): Promise<void> {
  for (const [label, text] of Object.entries(fields)) await page.getByLabel(label).fill(text);
  await button(page, "Save").click();
}

async function removeServer(page: Page, name: string): Promise<void> {
  await button(page, `Remove ${name}`).click();
  const question = page.getByRole("alertdialog", { name: `Remove the “${name}” MCP server?` });
  await question.getByRole("button", { name: `Remove ${name}` }).click();
  await row(page, name).waitFor({ state: "detached" });
}

/** Returns all text on the page, all field values, and all server responses. */
const readPage = (page: Page) =>
  page.evaluate(async () => {
    const fields = Array.from(document.querySelectorAll<HTMLInputElement>("input, textarea"), ({ value }) => value);
    const list = await (await fetch("/api/mcp/servers")).text();
    return [document.documentElement.outerHTML, ...fields, list].join("\n");
  });

test("a server is added, tested, switched, edited and removed, and its secret stays saved without being shown", async () => {
  const page = await openGallery();
  const tool = row(page, "mytool");
  const testTool = () => tool.getByRole("button", { name: "Test" }).click();
  await button(page, "Add server").click();
  await page.keyboard.type("MyTool");
  await saveServer(page, {
    "Executable command": "node",
    Arguments: "a b\n\n serve ",
    Environment: `API_KEY=${SECRET}`,
  });
  await page.getByText("mytool was saved off.").waitFor();
  await button(page, "Add server").and(page.locator(":focus")).waitFor();
  await tool.getByText("Secrets saved: API_KEY").waitFor();
  await testTool();
  await tool.getByText("Connected · 2 tools: a b, serve").waitFor();
  await button(page, "Turn mytool on").click();
  await page.getByText("mytool is now on.").waitFor();
  await expectAccessible(page);

  await button(page, "Edit mytool").click();
  expect(await page.getByLabel("Environment").inputValue()).toBe("API_KEY=");
  expect(await page.getByLabel("Server name").isDisabled()).toBe(true);
  expect(await readPage(page)).not.toContain(SECRET);
  await expectAccessible(page);
  await saveServer(page, { Arguments: "serve" });
  await page.getByText("mytool was updated.").waitFor();
  await testTool();
  await tool.getByText("Connected · 1 tool: serve").waitFor(); // The server connects only if it receives its secret.
  await tool.getByText("On", { exact: true }).waitFor();
  expect(await readPage(page)).not.toContain(SECRET);

  await button(page, "Edit mytool").click();
  await saveServer(page, { Environment: "OTHER=" });
  await tool.getByText("Secrets saved: OTHER").waitFor();
  await testTool();
  await tool.getByText("OTHER has no value.").waitFor();

  await button(page, "Edit mytool").click();
  await removeServer(page, "docs");
  await page.getByRole("heading", { name: "Edit mytool" }).waitFor();
  await removeServer(page, "mytool");
  await page.getByRole("heading", { name: "Edit mytool" }).waitFor({ state: "detached" });
  await removeServer(page, "github");
  await page.getByText("No custom MCP servers yet").waitFor();
  await button(page, "Add server").click();
  await page.getByText("No custom MCP servers yet").waitFor({ state: "detached" });
});

test("a pasted configuration adds its servers, and stays in its box if it is refused", async () => {
  const page = await openGallery();
  await button(page, "Paste config").click();
  await page.keyboard.insertText("{}");
  await button(page, "Add servers").click();
  await alert(page, 'Paste a JSON object with the member "mcpServers".').waitFor();
  const field = page.getByRole("textbox", { name: "Paste config" });
  await button(page, "Paste config").click(); // Closes the text field.
  await button(page, "Paste config").click();
  expect(await field.inputValue()).toBe("{}");
  const mcpServers = { files: { command: "npx" }, wiki: { type: "sse", url: "https://wiki.example/mcp" } };
  await field.fill(JSON.stringify({ mcpServers }));
  await button(page, "Add servers").click();
  await page.getByText("Added files, wiki. Test them, then turn them on.").waitFor();
  await field.waitFor({ state: "detached" });
  await row(page, "wiki").getByText("Off", { exact: true }).waitFor();
  await button(page, "Paste config").click();
  await page.getByText("Added files, wiki.").waitFor({ state: "detached" });
});

test("each invalid field has its message, and nothing is sent", async () => {
  const page = await openGallery();
  await button(page, "Add server").click();
  const expectRefusal = async (fields: Readonly<Record<string, string>>, reason: string) => {
    await saveServer(page, fields);
    await alert(page, reason).waitFor();
  };
  await expectRefusal({ "Server name": "files" }, "Add a server name and executable command.");
  await page.getByLabel("Executable command").fill("npx");
  await expectRefusal({ Environment: "TOKEN" }, "Use KEY=value for “TOKEN”.");
  await expectRefusal({ Environment: "1A=b" }, "“1A” is not a valid environment variable.");
  await expectRefusal({ Environment: "TWICE=1\nTWICE=2" }, "“TWICE” is listed more than once.");

  await page.getByRole("radio", { name: "Connect to a URL" }).click();
  const address = "Add a server name and a full http:// or https:// address.";
  await expectRefusal({ "Server URL": "ftp://files.example" }, address);
  await page.getByLabel("Server URL").fill("https://files.example");
  await expectRefusal({ Headers: "Bearer" }, "Use Name: value for “Bearer”.");
  await expectRefusal({ Headers: "My key: 1" }, "“My key” is not a valid header name.");
  await expectRefusal({ Headers: "Twice: 1\nTwice: 2" }, "“Twice” is listed more than once.");
  expect(await requestsOf(page, "POST /api/mcp/servers")).toBe(0);
});

test("one operation runs at a time, and a refused one leaves everything as it was", async () => {
  const page = await openGallery();
  await setFaults(page, { refuse: "all" });
  await button(page, "Turn github on").click();
  await alert(page, "The scripted server refused this request.").waitFor();
  await row(page, "github").getByText("Off", { exact: true }).waitFor();
  await row(page, "github").getByRole("button", { name: "Test" }).click();
  await row(page, "github").getByText("The scripted server refused this request.").waitFor();

  const claude = page.getByRole("switch", { name: "Use my Claude Code MCP servers" });
  await claude.click();
  await alert(page, "Could not save this setting. Try again.").waitFor();
  await setFaults(page, {});
  await claude.evaluate((element: HTMLElement) => {
    element.click();
    element.click();
  });
  await claude.and(page.locator("[aria-checked=true]")).waitFor();
  expect(await requestsOf(page, "PATCH /api/config")).toBe(2);

  await setFaults(page, { delayMs: 600_000 });
  await button(page, "Refresh MCP servers").click();
  await button(page, "Add server").and(page.locator(":disabled")).waitFor();
  await button(page, "Close plugins").click();
  await setFaults(page, { refuse: "all" });
  await button(page, "Open MCP servers").click();
  await alert(page, "The scripted server refused this request.").waitFor();
  await page.getByText("Loading MCP servers…").waitFor();
  await page.getByRole("tab", { name: "Connected apps" }).click();
  await page.getByRole("searchbox", { name: "Search apps" }).waitFor();
});

test("the app's own routes take a server with a URL, and ask for its hidden headers again", async () => {
  const page = await app.signIn();
  await dispatchToStore(page, { type: "togglePlugins", open: true, surface: "mcp" });
  await page.getByText("No custom MCP servers yet").waitFor();
  await button(page, "Add server").click();
  await saveServer(page, { "Server name": "docs", "Executable command": "npx" });
  await alert(page, "Cloud bots can only use MCP servers reachable by URL.").waitFor();
  await page.getByRole("radio", { name: "Connect to a URL" }).click();
  await saveServer(page, { "Server URL": "https://docs.example/mcp", Headers: `Authorization: ${SECRET}` });
  await page.getByText("docs is now on.").waitFor();
  const docs = row(page, "docs");
  await docs.getByText("Headers saved: Authorization").waitFor();
  await docs.getByRole("button", { name: "Test" }).click();
  await docs.getByText("Orvane checks the server from your bot's computer").waitFor();

  await button(page, "Turn docs off").click();
  await docs.getByText("Off", { exact: true }).waitFor();
  await button(page, "Turn docs on").click();
  await alert(page, "Edit the server and enter its headers again to turn it back on").waitFor();
  await button(page, "Edit docs").click();
  await saveServer(page, { "Server URL": "https://docs.example/v2" });
  await alert(page, "Enter the value of Authorization again").waitFor();
  expect(await readPage(page)).not.toContain(SECRET);
  await saveServer(page, { Headers: `Authorization: ${SECRET}` });
  await docs.getByText("On", { exact: true }).waitFor();
  await docs.getByText("https://docs.example/v2").waitFor();

  await button(page, "Paste config").click();
  await page.keyboard.insertText("{}");
  await button(page, "Add servers").click();
  await alert(page, "Import isn't available yet").waitFor();
  await removeServer(page, "docs");
  expect(await callApi(page, "GET", "/api/mcp/servers")).toMatchObject({ servers: [] });
});
