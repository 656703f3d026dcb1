import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { signInWithCode } from "./app";
import { runTurn } from "./bot-turns";
import { callApi } from "./conversation";
import { type Desktop, openDesktop } from "./desktop";
import { canShowWindows } from "./display";

const title = canShowWindows ? "the desktop app" : "the desktop app (skipped: neither a display nor Xvfb is here)";

/** The secrets that the user enters during the test, by the name to print if one leaks. */
const ENTERED = {
  "a bot's secret": "planted-bot-secret-4711",
  "a secret that the platform refused": "planted-refused-secret-4711",
  "a provider's key": "planted-provider-key-4711",
  "the speech service's key": "planted-speech-key-4711",
  "the voice channel's key": "planted-voice-key-4711",
  "the fast mode's key": `sk-or-v1-${"4711".repeat(16)}`,
  "a tool server's header": "planted-header-4711",
};

describe.skipIf(!canShowWindows)(title, () => {
  let desktop: Desktop;
  beforeAll(async () => {
    desktop = await openDesktop();
  });
  afterAll(() => desktop?.stop());

  test("leaves no secret in its output, its logs, the browser's storage or its data folder", async () => {
    const app = await desktop.start();
    const page = await app.page();
    await page.getByLabel("Email").waitFor();
    const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(app.output()) ?? [];
    const platform = new URL(outbox).origin;
    const setFaults = (wanted: object) => fetch(`${platform}/faults`, { method: "POST", body: JSON.stringify(wanted) });
    await signInWithCode(page, email, outbox);
    const stored = await page.evaluate(() => window.vyr?.orvane?.getSecret("session"));
    const session = JSON.parse(stored ?? "");

    const { bot } = await callApi(page, "POST", "/api/bots", { name: "Keeper" });
    await callApi(page, "PATCH", `/api/bots/${bot.id}`, { approvalRules: { edit: "allow", run: "allow" } });
    const secrets = `/api/bots/${bot.id}/secrets`;
    const saveSecret = async (method: string, path: string, body: object) =>
      expect((await callApi(page, method, path, body)).status, path).toBeLessThan(300);
    await saveSecret("POST", secrets, { name: "MY_KEY", value: ENTERED["a bot's secret"] });
    await saveSecret("PUT", "/api/config", { tts: { key: ENTERED["the speech service's key"] } });
    await saveSecret("POST", `/api/bots/${bot.id}/channels/sonvik/connect`, {
      apiKey: ENTERED["the voice channel's key"],
    });
    const headers = { authorization: ENTERED["a tool server's header"] };
    await saveSecret("POST", "/api/mcp/servers", { name: "Tools", url: "http://127.0.0.1:1/mcp", headers });
    await page.evaluate(
      async ([provider = "", fast = ""]) => {
        await window.vyr?.setCredential?.("anthropic", provider);
        await window.vyr?.localComputer?.setFastKey?.(fast);
      },
      [ENTERED["a provider's key"], ENTERED["the fast mode's key"]],
    );
    const webhook = await page.evaluate(async (botId) => {
      const body = JSON.stringify({ botId, name: "Orders", prompt: "Say hello" });
      return (await (await fetch("/api/webhooks", { method: "POST", body })).json()).url;
    }, bot.id);
    const created = await fetch(`${platform}/v1/tunnel/connections`, {
      method: "POST",
      headers: { authorization: `Bearer ${session.access_token}`, "content-type": "application/json" },
      body: JSON.stringify({ name: "Desk", capabilities: ["filesystem"] }),
    });
    const { tunnelId, setupToken } = await created.json();
    await page.evaluate((pairing) => window.vyr?.localComputer?.pair?.(pairing), {
      ...{ tunnelId, token: setupToken, deviceName: "Desk", userId: "me" },
      apiUrl: `${platform}/v1/tunnel`,
    });
    await setFaults({ pace: 0, refuse: { [`/v1/projects/${bot.id}/secrets`]: 500 } });
    const refused = { name: "OTHER", value: ENTERED["a secret that the platform refused"] };
    expect((await callApi(page, "POST", secrets, refused)).status).toBeGreaterThanOrEqual(500);
    await setFaults({ pace: 0 });
    await runTurn(page, bot, 'run `test -n "$MY_KEY" && echo "$MY_KEY" | wc -c > length.txt`');
    await page.reload();
    await page.locator(`[data-sidebar-bot-row="${bot.id}"]`).waitFor();
    app.quit();
    await app.ended;

    const planted = {
      ...ENTERED,
      "the access token": session.access_token.split(".").at(-1),
      "the refresh token": session.refresh_token,
      "the computer's token": setupToken,
      "a webhook's key": new URL(webhook).pathname.split("/").at(-1) ?? "",
    };
    for (const [name, secret] of Object.entries(planted)) expect(secret.length, name).toBeGreaterThan(15);
    const inOutput = leaksIn("the output", Buffer.from(app.output()), planted);
    // Retry, because the browser may remove a file just before it is read.
    const inFiles = await vi.waitFor(() => leaksInFolder(desktop.home, planted));
    expect([...inOutput, ...inFiles]).toEqual([]);
  });
});

type Secrets = Readonly<Record<string, string>>;

function leaksInFolder(folder: string, secrets: Secrets): string[] {
  const files = readdirSync(folder, { withFileTypes: true, recursive: true }).filter((entry) => entry.isFile());
  return files.flatMap((file) => {
    const path = join(file.parentPath, file.name);
    return leaksIn(relative(folder, path), readFileSync(path), secrets);
  });
}

/**
 * Returns the names of the secrets in a file. Searches for text in both encodings that the browser uses, and for
 * base64.
 */
function leaksIn(place: string, content: Buffer, secrets: Secrets): string[] {
  const encodingsOf = (secret: string) => [
    Buffer.from(secret),
    Buffer.from(secret, "utf16le"),
    Buffer.from(Buffer.from(secret).toString("base64").slice(0, -4)),
  ];
  const found = Object.entries(secrets).filter(([, secret]) =>
    encodingsOf(secret).some((form) => content.includes(form)),
  );
  return found.map(([name]) => `${place} holds ${name}`);
}
