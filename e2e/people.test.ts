import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { expectAccessible } from "./accessibility";
import { type RunningApp, signInWithCode, startApp } from "./app";
import { closeSettings, openSettings } from "./app-settings";
import { runTurn } from "./bot-turns";
import { callApi, makeBotSay, setUpBot } from "./conversation";

const MARA = "mara@example.com";

let app: RunningApp;
let owner: Page;
let mara: Page;
let bot: Bot;
beforeAll(async () => {
  app = await startApp();
  owner = await app.signIn();
  bot = await setUpBot(app, owner, "Ada");
  mara = await (await app.browser.newContext()).newPage();
});
afterAll(() => app?.stop());

const invitationLink = async (email: string) =>
  (await app.readMails()).find(({ to, link }) => to === email && link)?.link ?? "";

/** Sends a request to the platform, with the access token of the page's user. */
async function callPlatform(page: Page, method: string, path: string, body?: object) {
  const token = await page.evaluate(() => window.orvaneSdk?.config.getToken());
  const headers = { authorization: `Bearer ${token}`, "content-type": "application/json" };
  const response = await fetch(`${app.platform}/v1${path}`, {
    method,
    headers,
    ...(body && { body: JSON.stringify(body) }),
  });
  return { status: response.status, body: await response.json() };
}

test("an invitation's link works once, and not after it was replaced or cancelled", async () => {
  const dialog = await openSettings(owner, "People");
  const field = dialog.getByRole("textbox", { name: "Email to invite" });
  await field.fill("mara@example");
  await field.press("Enter");
  await dialog.getByRole("alert").getByText("Enter a valid email address").waitFor();
  for (const email of ["Mara@Example.com", "ben@example.com"]) {
    await field.fill(email);
    await dialog.getByRole("button", { name: "Invite", exact: true }).click();
    await dialog.getByRole("button", { name: `Resend to ${email.toLowerCase()}` }).waitFor();
  }
  await expectAccessible(owner);

  const first = await invitationLink("ben@example.com");
  await dialog.getByRole("button", { name: "Resend to ben@example.com" }).click();
  await expect.poll(() => invitationLink("ben@example.com")).not.toBe(first);
  await dialog.getByRole("button", { name: "Cancel the invite to ben@example.com" }).click();
  await dialog.getByText("ben@example.com").waitFor({ state: "detached" });
  await owner.keyboard.press("Tab"); // continues in the list, although the focused button is gone
  await dialog
    .getByRole("button", { name: / mara@example.com$/ })
    .and(owner.locator(":focus"))
    .waitFor();
  await closeSettings(owner);

  await mara.goto(await invitationLink(MARA));
  await mara.getByRole("button", { name: "Join" }).click();
  await mara.getByRole("link", { name: "Open the app" }).click();
  for (const link of [first, await invitationLink("ben@example.com"), await invitationLink(MARA)]) {
    expect((await fetch(link)).status).toBe(410);
  }
});

test("a member shares the bots and the bill, but not other people's threads or the team's controls", async () => {
  await signInWithCode(mara, MARA, app.outbox);
  await mara.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  await mara.getByRole("textbox", { name: "Message Ada" }).waitFor();
  await makeBotSay(mara, "Hello Mara");
  await expect
    .poll(async () => (await callPlatform(owner, "GET", "/usage/cost-summary")).body.totals.request_count)
    .toBe(2);

  const dialog = await openSettings(mara, "People");
  await dialog.getByText("You're a member; an owner or admin manages the team.").waitFor();
  expect(await dialog.getByRole("combobox").count()).toBe(0);
  await closeSettings(mara);

  const { body: me } = await callPlatform(mara, "GET", "/accounts/me");
  const account = `/accounts/${me.accounts[0].account_id}`;
  const { body: invite } = await callPlatform(owner, "POST", `${account}/members`, { email: "eve@example.com" });
  const attempts = await Promise.all([
    callPlatform(mara, "GET", `/projects/${bot.id}/sessions/${bot.threadId}/transcript`),
    callPlatform(mara, "POST", `/account-invites/${invite.invite_id}/accept`, {}),
    callPlatform(mara, "GET", `${account}/invites`),
    callPlatform(mara, "POST", `${account}/members`, { email: "eve@example.com" }),
    callPlatform(mara, "PATCH", `${account}/members/${me.user_id}`, { role: "admin" }),
  ]);
  expect(attempts.map(({ status }) => status)).toEqual([404, 404, 403, 403, 403]);
});

test("the files, history and links of a thread, and personal secrets, are closed to the account's other people", async () => {
  const project = `/projects/${bot.id}`;
  const [{ session_id: threadId }] = (await callPlatform(mara, "GET", `${project}/sessions`)).body;
  const threads = [
    { page: owner, threadId: bot.threadId, file: "salaries.txt", other: mara },
    { page: mara, threadId, file: "diary.txt", other: owner },
  ];
  for (const { page, threadId, file } of threads) {
    await callApi(page, "PATCH", `/api/bots/${bot.id}`, { approvalRules: { edit: "allow", run: "allow" } });
    await runTurn(page, { id: bot.id, threadId }, `run \`touch ${file}\``);
  }
  for (const { page, threadId, file, other } of threads) {
    const readCommits = async () => (await callPlatform(page, "GET", `${project}/commits`)).body.commits;
    await expect.poll(readCommits).toHaveLength(1); // The commit follows the turn.
    const commits = await readCommits();
    const diff = `${project}/commits/${commits[0].sha}/diff`;
    expect((await callPlatform(page, "GET", diff)).body.files).toMatchObject([{ path: file }]);
    const thread = `${project}/sessions/${threadId}`;
    for (const path of [diff, `${thread}/audit`, `${thread}/public-shares`]) {
      expect((await callPlatform(other, "GET", path)).status, path).toBe(404);
    }
  }
  await callPlatform(mara, "PUT", `${project}/secrets/MARAS_KEY/personal`, { value: "hers" });
  expect(JSON.stringify(await callPlatform(mara, "GET", `${project}/secrets`))).toContain("MARAS_KEY");
  expect(JSON.stringify(await callPlatform(owner, "GET", `${project}/secrets`))).not.toContain("MARAS_KEY");
});

test("an admin gets the controls but cannot touch the owner, and loses all access when removed", async () => {
  const dialog = await openSettings(owner, "People");
  const role = dialog.getByRole("combobox", { name: `Role for ${MARA}` });
  await role.selectOption("Admin");
  await expect.poll(() => role.inputValue()).toBe("admin");
  await (await openSettings(mara, "People")).getByRole("textbox", { name: "Email to invite" }).waitFor();
  const { body: me } = await callPlatform(owner, "GET", "/accounts/me");
  const ownerPath = `/accounts/${me.accounts[0].account_id}/members/${me.user_id}`;
  expect((await callPlatform(mara, "DELETE", ownerPath)).status).toBe(403);
  expect((await callPlatform(mara, "PATCH", ownerPath, { role: "member" })).status).toBe(403);
  const sessions = `/projects/${bot.id}/sessions`;
  const [{ session_id: threadId }] = (await callPlatform(mara, "GET", sessions)).body;
  const { sandbox } = (await callPlatform(mara, "POST", `${sessions}/${threadId}/start?wait_ms=20000`)).body;
  const runtime = `/p/${sandbox.external_id}/8000/question`;
  expect((await callPlatform(mara, "GET", runtime)).status).toBe(200);
  const { share } = (await callPlatform(mara, "POST", `${sessions}/${threadId}/public-shares`, {})).body;
  const publicLink = `${app.platform}/share/${share.share_id}`;
  expect((await fetch(publicLink)).status).toBe(200);

  const triggers = `/projects/${bot.id}/triggers`;
  const webhook = { slug: "builds", name: "Builds", type: "webhook" };
  const { body: made } = await callPlatform(owner, "POST", triggers, webhook);

  const remove = dialog.getByRole("button", { name: `Remove ${MARA}` });
  await remove.click();
  await expectAccessible(owner);
  await owner.keyboard.press("Escape");
  await remove.click();
  await app.setFaults({ lose: [`/v1/accounts/${me.accounts[0].account_id}/members/`] });
  await owner.getByRole("alertdialog").getByRole("button", { name: "Remove from the team" }).click();
  await dialog.getByText("Members · 1").waitFor();
  await app.setFaults({});
  await owner.getByRole("alertdialog").getByRole("button", { name: "Renew addresses" }).click();
  const addressOf = ({ triggers: [trigger] }: { triggers: { webhook_url: string }[] }) => trigger?.webhook_url;
  await expect.poll(async () => addressOf((await callPlatform(owner, "GET", triggers)).body)).not.toBe(addressOf(made));
  await expect.poll(async () => (await callPlatform(mara, "GET", sessions)).status).toBe(404);
  expect((await callPlatform(mara, "GET", runtime)).status).toBe(503);
  expect((await fetch(publicLink)).status).toBe(410);
  for (const path of ["secrets", "commits", "channels/slack/mode"]) {
    expect((await callPlatform(mara, "GET", `/projects/${bot.id}/${path}`)).status, path).toBe(404);
  }
  await closeSettings(owner);
});

test("the invited user can also read, decline and accept an invitation through the API", async () => {
  const { body: me } = await callPlatform(owner, "GET", "/accounts/me");
  const members = `/accounts/${me.accounts[0].account_id}/members`;
  for (const [response, memberCount] of [
    ["decline", 1],
    ["accept", 2],
  ] as const) {
    const id: string = (await callPlatform(owner, "POST", members, { email: MARA })).body.invite_id;
    expect(await mara.evaluate((id) => window.orvaneSdk?.accountInvites.describe(id), id)).toMatchObject({
      email: MARA,
    });
    await mara.evaluate(({ id, response }) => window.orvaneSdk?.accountInvites[response](id), { id, response });
    expect((await callPlatform(owner, "GET", members)).body).toHaveLength(memberCount);
    expect((await callPlatform(mara, "GET", `/account-invites/${id}`)).status).toBe(404);
  }
  await callPlatform(mara, "POST", `/accounts/${me.accounts[0].account_id}/leave`, {});
});

test("an MCP server's header values reach the platform, which neither returns them nor stores them in the clear", async () => {
  const server = { name: "GitHub Tools", url: "https://mcp.example.com", headers: { Authorization: "Bearer s3cret" } };
  expect((await callApi(owner, "POST", "/api/mcp/servers", server)).status).toBe(200);
  const { body } = await callPlatform(owner, "GET", `/connectors/projects/${bot.id}/connectors`);
  expect(body.connectors).toMatchObject([{ slug: "github_tools", secretSet: true }]);
  expect(JSON.stringify(body) + (await owner.evaluate(() => JSON.stringify(localStorage)))).not.toContain("s3cret");
  expect((await callPlatform(mara, "GET", `/connectors/projects/${bot.id}/connectors`)).status).toBe(404);
  await app.restart((data) => expect(allRecords(data)).not.toContain("s3cret"));
});

test("an account can be kept during the grace period, and is erased after it", async () => {
  const { body: me } = await callPlatform(owner, "GET", "/accounts/me");
  const site = await app.context.newPage();
  await site.goto(`${app.platform}/settings/profile`);
  await site.getByLabel("Email").fill(app.email);
  await site.getByRole("button", { name: "Sign in" }).click();
  await site.getByLabel("Code from the email").waitFor();
  await site.getByLabel("Code from the email").fill((await app.readMails())[0]?.code ?? "");
  for (const name of ["Sign in", "Delete account", "Keep my account", "Delete account"]) {
    await site.getByRole("button", { name }).click();
  }
  await site.getByText("Your account is scheduled for deletion on").waitFor();
  await Promise.all([owner.close(), mara.close()]);

  await app.restart((data) => {
    expect(allRecords(data)).toContain(bot.id);
    const file = join(data, "records/account-deletions.jsonl");
    writeFileSync(file, readFileSync(file, "utf8").replaceAll(/"scheduledFor":"\d{4}/g, '"scheduledFor":"2000'));
  });
  await app.restart((data) => {
    for (const id of [me.user_id, bot.id, bot.threadId]) expect(allRecords(data)).not.toContain(id);
    expect(allRecords(data)).toContain(MARA);
    expect(allRecords(data, "conversations")).not.toMatch(/I am Ada|Hello Mara/);
  });
});

function allRecords(data: string, folder = "records"): string {
  return readdirSync(join(data, folder))
    .map((name) => readFileSync(join(data, folder, name), "utf8"))
    .join("");
}
