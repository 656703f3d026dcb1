import type { Page } from "playwright-core";
import { type RunningApp, signInWithCode } from "./app";
import { callApi } from "./conversation";

/** Invites a person to the user's account, and signs them in on a separate device. */
export async function signInInvited(app: RunningApp, owner: Page, email: string): Promise<Page> {
  await callApi(owner, "POST", "/api/account/invites", { email });
  const device = await app.browser.newContext({ viewport: { width: 1100, height: 750 } });
  const page = await device.newPage();
  await page.goto((await app.readMails()).find(({ to, link }) => to === email && link)?.link ?? "");
  await page.getByRole("button", { name: "Join" }).click();
  await page.getByRole("link", { name: "Open the app" }).click();
  await signInWithCode(page, email, app.outbox);
  return page;
}
