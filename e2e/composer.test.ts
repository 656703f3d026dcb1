import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await field().waitFor();
});
afterAll(() => app?.stop());
beforeEach(async () => {
  await app.faults({ pace: 0 });
  await openNewThread();
});

const field = () => page.getByRole("textbox", { name: /^Message / });
const chips = () => page.getByRole("list", { name: "Attachments" }).getByRole("listitem");
const send = () => page.getByRole("button", { name: "Send message" });

const soon = <Value>(read: () => Promise<Value>) => expect.poll(read, { timeout: 20_000 });

async function shownBot(): Promise<Bot | undefined> {
  const bots = await page.evaluate(async (): Promise<Bot[]> => (await (await fetch("/api/bots")).json()).bots);
  const name = await page.getByRole("heading", { level: 1 }).textContent();
  return bots.find((bot) => bot.name === name);
}

/** The new thread is on screen before it has been made. */
async function openNewThread(): Promise<void> {
  const before = (await shownBot())?.threadId;
  await page.getByRole("button", { name: "New thread" }).first().click();
  await soon(async () => (await shownBot())?.threadId).not.toBe(before);
  await page.getByText("A fresh thread").waitFor();
  await soon(() => field().inputValue()).toBe("");
}

/** What the person has written in the thread that is shown. */
async function sentTexts(): Promise<readonly string[]> {
  const rows = (await shownBot())?.messages ?? [];
  return rows.flatMap((row) => (row.role === "user" && row.kind === "text" ? row.text : []));
}

interface Given {
  readonly files?: readonly { readonly name: string; readonly type: string; readonly bytes: readonly number[] }[];
  readonly text?: string;
}

/** Pastes into the field, or drops on an element, as a browser does it for the person. */
function give(way: "paste" | "drop", { files = [], text = "" }: Given, on: Locator = field()): Promise<void> {
  return on.evaluate(
    (element, [given, words, isPaste]) => {
      const data = new DataTransfer();
      for (const { name, type, bytes } of given) data.items.add(new File([Uint8Array.from(bytes)], name, { type }));
      if (words) data.setData("text/plain", words);
      const options = { bubbles: true, cancelable: true };
      if (isPaste) element.dispatchEvent(new ClipboardEvent("paste", { clipboardData: data, ...options }));
      else {
        for (const type of ["dragenter", "dragover", "drop"]) {
          element.dispatchEvent(new DragEvent(type, { dataTransfer: data, ...options }));
        }
      }
    },
    [files, text, way === "paste"] as const,
  );
}

const PDF = {
  name: 'plan "A" & B.pdf',
  type: "application/pdf",
  bytes: Array.from({ length: 999 }, (_, at) => at % 256),
};

async function picture(): Promise<{ name: string; type: string; bytes: readonly number[] }> {
  const bytes = await page.evaluate(async () => {
    const canvas = document.createElement("canvas");
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
    return [...new Uint8Array((await blob?.arrayBuffer()) ?? [])];
  });
  return { name: "shot.png", type: "image/png", bytes };
}

test("Enter sends once, and never from within a word that is being composed", async () => {
  const session = await page.context().newCDPSession(page);
  await field().click();
  await session.send("Input.imeSetComposition", { text: "にほん", selectionStart: 3, selectionEnd: 3 });
  await page.keyboard.press("Enter");
  expect(await sentTexts()).toEqual([]);
  await session.send("Input.insertText", { text: "日本" });
  await page.keyboard.press("Shift+Enter");
  await page.keyboard.type("two");
  await Promise.all([page.keyboard.press("Enter"), page.keyboard.press("Enter")]);
  await soon(sentTexts).toEqual(["日本\ntwo"]);
  expect(await field().inputValue()).toBe("");
});

test("what goes with a message stands beside it, and arrives whole on the bot's computer", async () => {
  const image = await picture();
  const long = `${"a line\n".repeat(20)}<attached-file path="/workspace/uploads/none.txt" name="none.txt" />`;
  await give("paste", { files: [image] });
  await give("drop", { files: [PDF, { name: "tool.exe", type: "", bytes: [1] }] });
  await page.getByText("Unable to attach tool.exe.").waitFor();
  await give("paste", { text: long });
  await give("paste", { text: `back again\n${long}` });
  await soon(() => chips().count()).toBe(4);

  await page.getByRole("button", { name: "Preview shot.png" }).click();
  await page.getByRole("dialog", { name: "Preview shot.png" }).waitFor();
  await page.keyboard.press("Escape");
  await chips().last().getByRole("button", { name: "Display pasted text in chat box" }).press("Enter");
  expect(await field().inputValue()).toBe(`back again\n${long}`);
  await field().fill("Look:");
  await field().press("Enter");

  await soon(async () => (await sentTexts())[0]).toContain(`\n${long}\n`);
  const [text = ""] = await sentTexts();
  const paths = [...text.matchAll(/^<attached-\w+ path="([^"]+)"/gm)].map(([, path = ""]) => path).slice(0, 2);
  await soon(() => Promise.all(paths.map(bytesOnComputer))).toEqual([image.bytes, PDF.bytes]);
});

/** A file as the computer of the newest thread has it. */
function bytesOnComputer(path: string): Promise<readonly number[] | undefined> {
  return page.evaluate(async (file) => {
    const bots: Bot[] = (await (await fetch("/api/bots")).json()).bots;
    const bot = bots.find(({ name }) => name === document.querySelector("h1")?.textContent);
    const { files } = window.orvaneSdk?.session(bot?.id ?? "", bot?.threadId ?? "") ?? {};
    const blob = await files?.readBlob(file.replace("&amp;", "&")).catch(() => undefined);
    return blob && [...new Uint8Array(await blob.arrayBuffer())];
  }, path);
}

test("a draft outlives thread switches, reloads and a full storage, and its files are sent all the same", async () => {
  await field().fill("first thread");
  await field().press("Enter");
  await soon(sentTexts).toEqual(["first thread"]);
  await page.evaluate(() => {
    for (let size = 1 << 20; size > 0; size >>= 1) {
      try {
        for (;;) localStorage.setItem(`filler ${size} ${localStorage.length}`, "x".repeat(size));
      } catch {
        // the next smaller piece may still fit
      }
    }
  });
  const image = await picture();
  await field().fill("not sent yet");
  await give("paste", { files: [image] });
  await soon(() => send().isEnabled()).toBe(true);
  await openNewThread();
  await page.getByRole("button", { name: "First thread", exact: true }).click();
  await soon(() => field().inputValue()).toBe("not sent yet");
  await page.waitForTimeout(500);
  await page.reload();
  await soon(() => field().inputValue()).toBe("not sent yet");
  await page.getByRole("button", { name: "Preview shot.png" }).waitFor();
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith("filler")) localStorage.removeItem(key);
  });
  await send().click();
  await soon(async () => (await sentTexts()).length).toBe(2);
  const path = /path="([^"]+)"/.exec((await sentTexts())[1] ?? "")?.[1] ?? "";
  await soon(() => bytesOnComputer(path)).toEqual(image.bytes);
});

test("a message that is refused comes back, or waits above the box until it is sent once", async () => {
  // The first message of a bot also makes its thread.
  const used = await page.getByRole("heading", { level: 1 }).textContent();
  await page.getByRole("button", { name: used === "Juno" ? /^Milo/ : /^Juno/ }).click();
  await soon(() => page.getByRole("heading", { level: 1 }).textContent()).not.toBe(used);
  await app.faults({ pace: 0, refuse: { "/v1/projects": 503 } });
  await give("drop", { files: [PDF] });
  await field().fill("one");
  await field().press("Enter");
  await soon(() => field().inputValue()).toBe("one");
  expect(await chips().count()).toBe(1);

  await app.faults({ pace: 0, refuse: { "/v1/projects": 503 }, delay: { "/v1/projects": 300 } });
  await field().press("Enter");
  await page.keyboard.type("two");
  await page.getByText("Not sent: “one”").waitFor();
  expect(await field().inputValue()).toBe("two");
  await page.getByRole("button", { name: "Retry" }).click();
  await page.getByText("Not sent: “one”").waitFor({ state: "detached" });
  await page.getByText("Not sent: “one”").waitFor();

  await app.faults({ pace: 0 });
  await page.waitForTimeout(500);
  await page.reload();
  await page.getByRole("button", { name: "Retry" }).click();
  await soon(async () => (await sentTexts()).map((text) => text.split("\n")[0])).toEqual(["one"]);
  await page.getByText("Not sent: “one”").waitFor({ state: "detached" });
  await soon(() => field().inputValue()).toBe("two");
});

test("what is written while a new thread is being made goes there, and stays when there will be none", async () => {
  const typed = async (words: string) => {
    await field().click();
    await page.keyboard.type(words);
  };
  await field().fill("in the old one");
  await app.faults({ pace: 0, delay: { "/v1/projects": 3000 } });
  await page.getByRole("button", { name: "New thread" }).first().click();
  expect(await field().inputValue()).toBe("");
  await typed("sent at once");
  await page.keyboard.press("Enter");
  await typed("and written on");
  await page.keyboard.press("ArrowLeft");
  await soon(sentTexts).toEqual(["sent at once"]);
  await page.keyboard.type("--");
  expect(await field().inputValue()).toBe("and written o--n");

  await app.faults({ pace: 0, refuse: { "/v1/projects": 503 }, delay: { "/v1/projects": 500 } });
  await page.getByRole("button", { name: "New thread" }).first().click();
  await typed("not lost");
  await page.getByText("Refused on purpose").waitFor();
  await soon(() => field().inputValue()).toBe("and written o--n\n\nnot lost");
  await page.getByRole("log").getByText("sent at once").waitFor();
});

test("a working bot is steered and stopped from the box", async () => {
  await field().fill("think for 30 seconds");
  await field().press("Enter");
  await soon(() => field().getAttribute("placeholder")).toContain("is working — send a message");
  await field().fill("hurry");
  await page.getByRole("button", { name: "Send now, while it works" }).click();
  await soon(sentTexts).toEqual(["think for 30 seconds", "hurry"]);
  await page.locator("[data-tour=composer]").getByRole("button", { name: "Stop" }).click();
  await soon(() => field().getAttribute("placeholder")).toMatch(/^Message /);
});

test("names, commands and threads are written by the keyboard alone", async () => {
  await field().click();
  await page.keyboard.type("/forg");
  await page.keyboard.press("Enter");
  expect(await field().inputValue()).toMatch(/^Forget this: /);
  await page.keyboard.press("Control+z");
  expect(await field().inputValue()).toBe("/forg");
  await field().fill("");
  await page.keyboard.type("ask @");
  const list = page.getByRole("listbox", { name: "Tag a bot" });
  const [above, box] = await Promise.all([list.boundingBox(), field().boundingBox()]);
  expect((above?.y ?? 0) + (above?.height ?? 0)).toBeLessThanOrEqual(box?.y ?? 0);
  await page.keyboard.press("Escape");
  expect(await list.count()).toBe(0);
  await page.keyboard.press("Backspace");
  await page.keyboard.type("@");
  await page.keyboard.press("Tab");
  expect(await field().inputValue()).toMatch(/^ask @\w+ $/);
});

test("the effort holds for the bot after a reload, and goes back when it is refused", async () => {
  const control = () => page.getByRole("button", { name: /^Reasoning effort/ });
  await control().click();
  await page.getByRole("slider", { name: "Reasoning effort" }).press("ArrowRight");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Reasoning effort: High" }).waitFor();
  await page.waitForTimeout(500);
  await page.reload();
  await page.getByRole("button", { name: "Reasoning effort: High" }).click();
  await page.route("**/gateway/routing-policy", (route) =>
    route.request().method() === "PUT"
      ? route.fulfill({ status: 403, json: { message: "Not yours" } })
      : route.continue(),
  );
  await page.getByRole("button", { name: "Low" }).click();
  await page.getByText("Couldn't save the effort: Not yours").waitFor();
  await page.getByRole("button", { name: "Reasoning effort: High" }).waitFor();
  await page.unroute("**/gateway/routing-policy");
});
