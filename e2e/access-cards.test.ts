import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

const cardRequests = (page: Page, kind: string) =>
  page.evaluate(
    (kind) =>
      window.galleryServer?.requests.filter((line) => line.includes(kind)).map((line) => line.split("/").at(-1)),
    kind,
  );

test("a bot gets an app after the user has signed in on the app's page", async () => {
  const page = await app.open("/gallery?screen=access-cards");
  const card = page.getByRole("region", { name: "Sample calendar" });
  const opened = page.waitForEvent("popup");
  await card.getByRole("button", { name: "Connect securely" }).click();
  const signInPage = await opened;
  await signInPage.waitForURL("**/gallery");
  expect(await signInPage.evaluate(() => window.opener)).toBeNull();
  await card.getByText("Waiting for you to sign in").waitFor();
  await page.getByRole("button", { name: "Complete the sign-in" }).click();
  await card.getByRole("button", { name: "Continue task" }).click();
  await card.getByText("Continuing", { exact: true }).waitFor();
  expect((await cardRequests(page, "connector-cards"))?.at(-1)).toBe("resume");
});

test("a bot resumes with a key that neither the page nor its log shows, and that is stored once", async () => {
  const page = await app.open("/gallery?screen=access-cards");
  const logged: string[] = [];
  page.on("console", (message) => logged.push(message.text()));
  const card = page.getByRole("region", { name: "Sample image key" });
  const key = "typed-by-the-user";
  await card.waitFor();
  await page.evaluate(() => window.galleryServer?.setFaults({ refuse: "writes", only: "/provided" }));
  await card.getByLabel("Sample image key", { exact: true }).fill(key);
  await page.keyboard.press("Enter");
  await card.getByRole("alert").waitFor();
  await expectAccessible(page);
  await page.evaluate(() => window.galleryServer?.setFaults({}));
  await card.getByRole("button", { name: "Continue task" }).click();
  await card.getByText("Bot resumed without seeing the key").waitFor();
  await expectAccessible(page);

  expect(await cardRequests(page, "secret-cards")).toEqual(["provided", "provided"]);
  expect(await cardRequests(page, "PUT /api/config")).toEqual(["config"]);
  expect((await page.content()) + logged.join()).not.toContain(key);
});
