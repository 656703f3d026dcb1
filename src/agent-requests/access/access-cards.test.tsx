// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ConnectorMessage, SecretMessage } from "@/lib/records/message";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { ConnectorCard } from "./connector-card";
import { SecretRequestCard } from "./secret-request-card";

/** The requests that the server received, each with its body. */
let requests: string[];
let respond: (request: string) => Response;
let page: Awaited<ReturnType<typeof renderPage>>;

beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  respond = () => Response.json({});
  vi.stubGlobal("fetch", async (path: string, { method = "GET", body = "" }: { method?: string; body?: string }) => {
    const request = `${method} ${path.replace("/api/bots/b1/", "")} ${body}`.trim();
    requests.push(request);
    return respond(request);
  });
});
afterEach(async () => {
  await page.unmount();
  globalThis.vyr = undefined;
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const place = { botId: "b1", threadId: "t1" };
const row = { id: "m1", role: "bot", at: 1 } as const;
const advanceTime = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const pageText = () => document.body.textContent;

const connectorCard = (connector: Partial<ConnectorMessage["connector"]>) => (
  <ConnectorCard {...place} message={{ ...row, kind: "connector", connector: { label: "Calendar", ...connector } }} />
);

test("the connector card goes from requested to continuing, and asks for the status only while the user signs in", async () => {
  const opened: string[] = [];
  globalThis.vyr = { openExternal: async (address) => void opened.push(address) };
  respond = () => Response.json({ url: "https://calendar.example/sign-in", connected: false });
  page = await renderPage(connectorCard({}));
  await click(button("Connect securely"));
  await advanceTime(0);
  expect(opened).toEqual(["https://calendar.example/sign-in"]);

  await page.rerender(connectorCard({ status: "authorizing" }));
  await advanceTime(8000);
  const status = "GET connector-cards/m1/status?threadId=t1";
  const authorize = 'POST connector-cards/m1/authorize {"threadId":"t1"}';
  expect(requests).toEqual([authorize, status, status]);

  await page.rerender(connectorCard({ status: "connected" }));
  await click(button("Continue task"));
  await page.rerender(connectorCard({ status: "connected", resumed: true }));
  await advanceTime(8000);
  expect(requests.slice(3)).toEqual(['POST connector-cards/m1/resume {"threadId":"t1"}']);
  expect(pageText()).toContain("Continuing");
  expect(document.querySelector("button")).toBeNull();
});

test("the connector card stops asking when it goes away, and after five minutes", async () => {
  respond = () => new Response(null, { status: 500 });
  page = await renderPage(connectorCard({ status: "authorizing" }));
  await advanceTime(400_000);
  expect(requests).toHaveLength(75);
  await page.unmount();

  page = await renderPage(connectorCard({ status: "authorizing" }));
  await advanceTime(4000);
  await page.unmount();
  await advanceTime(60_000);
  expect(requests).toHaveLength(76);
});

test.each([
  ["https://calendar.example", "blocked"],
  ["javascript:alert(1)", "no valid address"],
])("when %s cannot be opened, the card says so and can be used again", async (url, reason) => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  respond = () => Response.json({ url });
  page = await renderPage(connectorCard({}));
  await click(button("Connect securely"));
  await advanceTime(0);
  expect(document.querySelector('[role="alert"]')?.textContent).toContain(reason);
  expect(open.mock.calls.flat().join()).not.toContain("javascript");
  expect(button("Connect securely").hasAttribute("aria-busy")).toBe(false);
});

async function openSecretCard(secret: Partial<SecretMessage["secret"]> = {}): Promise<void> {
  const message: SecretMessage = {
    ...row,
    kind: "secret",
    secret: { label: "Image key", target: "xaiApiKey", ...secret },
  };
  page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <SecretRequestCard {...place} message={message} />
    </AppStoreContext>,
  );
}

test("a key goes only to the credential store, and a second try does not store it again", async () => {
  const logs = (["log", "info", "warn", "error"] as const).map((level) => vi.spyOn(console, level));
  const stored: string[][] = [];
  globalThis.vyr = { setCredential: async (...credential) => void stored.push(credential) };
  respond = () => Response.json({ error: "The bot is offline" }, { status: 503 });
  await openSecretCard();
  await click(button("Save securely"));
  expect(requests).toEqual([]);

  await fill(" my-own-key ");
  await click(button("Save securely"));
  await advanceTime(0);
  expect(document.querySelector('[role="alert"]')?.textContent).toBe("The bot is offline");
  respond = () => Response.json({});
  await click(button("Continue task"));
  await advanceTime(0);
  expect(stored).toEqual([["xaiApiKey", "my-own-key"]]);
  const provided = 'POST secret-cards/m1/provided {"threadId":"t1"}';
  expect(requests).toEqual([provided, provided]);
  expect(JSON.stringify(logs.map(({ mock }) => mock.calls)) + document.body.innerHTML).not.toContain("my-own-key");
  expect(document.querySelector("input")?.value).toBe("");
});

test("without a desktop shell, the configuration takes the keys that it has a place for", async () => {
  await openSecretCard();
  await fill("my-own-key");
  await click(button("Save securely"));
  await advanceTime(0);
  expect(requests[0]).toBe('PUT /api/config {"xai":{"key":"my-own-key"}}');
  await page.unmount();

  requests = [];
  await openSecretCard({ target: "constructor" });
  await fill("my-own-key");
  await click(button("Save securely"));
  await advanceTime(0);
  expect(requests).toEqual([]);
  expect(document.querySelector('[role="alert"]')?.textContent).toContain("desktop app");
});

test.each<[Partial<SecretMessage["secret"]>, string]>([
  [{ provided: true, dismissed: true }, "Save securely"],
  [{ provided: true }, "Waiting to resume safely"],
  [{ provided: true, error: "Busy" }, "Try again"],
  [{ provided: true, resumed: true }, "Bot resumed without seeing the key"],
  [{ dismissed: true, error: "Busy" }, "Try again"],
  [{ dismissed: true }, ""],
  [{ dismissed: true, error: "Busy", resumed: true }, ""],
])("a secret card with %j shows %j", async (secret, text) => {
  await openSecretCard(secret);
  if (text) expect(pageText()).toContain(text);
  else expect(pageText()).toBe("");
});
