import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

test("messages stand there at once and in their order, and an edited one keeps its older version", async () => {
  const page = await app.signIn();
  const field = page.getByRole("textbox", { name: /^Message / });
  const stop = page.getByRole("button", { name: "Stop this turn" }).last();
  const send = async (text: string) => {
    await field.fill(text);
    await field.press("Enter");
  };
  const written = async () => (await page.locator(".bubble-user").allInnerTexts()).map((text) => text.split("\n")[0]);

  await send("say: first");
  await send("say: second");
  await stop.waitFor({ timeout: 500 });
  expect(await written()).toEqual(["say: first", "say: second"]);
  // The second message is taken into the turn of the first, whose last word this is.
  await page.getByText("first", { exact: true }).waitFor();
  await stop.waitFor({ state: "detached" });
  expect(await written()).toEqual(["say: first", "say: second"]);

  const message = page.locator("[data-mid]", { has: page.locator(".bubble-user", { hasText: "say: second" }) });
  await message.getByRole("button", { name: "Message actions" }).click();
  await message.getByRole("button", { name: "Edit message" }).click();
  await page.getByRole("textbox", { name: "Edit message" }).fill("say: another");
  await page.keyboard.press("Enter");
  await page.getByText("another", { exact: true }).waitFor();
  await stop.waitFor({ state: "detached" });
  expect(await written()).toEqual(["say: first", "say: another"]);

  await page.getByRole("button", { name: "Previous version" }).click();
  await page.getByText("first", { exact: true }).waitFor();
  expect(await written()).toEqual(["say: first", "say: second"]);
  await page.getByRole("button", { name: "Next version" }).click();
  await page.getByText("another", { exact: true }).waitFor();
});
