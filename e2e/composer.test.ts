import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { type RunningApp, startApp } from "./app";
import { callApi, makeBotSay, messageText, sendMessage, waitUntilIdle } from "./conversation";
import { databaseOfUser } from "./page-store";

let app: RunningApp;
let page: Page;
let botId: string;
let botCount = 0;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app?.stop());
/** Each test starts with a new bot that has no thread. */
beforeEach(async () => {
  await page.unrouteAll();
  await app.setFaults({ pace: 0 });
  botCount += 1;
  botId = (await callApi(page, "POST", "/api/bots", { name: `Scribe ${botCount}` })).bot.id;
  await openBot();
});

async function openBot(): Promise<void> {
  const name = `Scribe ${botCount}`;
  await page.locator("[data-sidebar-bot-row]", { hasText: name }).click();
  await page.getByRole("textbox", { name: `Message ${name}` }).waitFor();
}

/**
 * Reloads and selects the test's bot again, because the cached bot list, which is rendered first, may not contain it
 * yet.
 */
async function reload(): Promise<void> {
  await page.reload();
  await openBot();
}

const field = () => page.getByRole("textbox", { name: /^Message / });
const attachmentChips = () => page.getByRole("list", { name: "Attachments" }).getByRole("listitem");
const isComposerFocused = () => field().evaluate((element) => element === document.activeElement);
const sendButton = () => page.getByRole("button", { name: "Send message" });

const poll = <Value>(read: () => Promise<Value>) => expect.poll(read);

async function shownBot(): Promise<Bot> {
  return (await callApi(page, "GET", `/api/bots/${botId}`)).bot;
}

async function expandThreadList(): Promise<Locator> {
  const name = `Scribe ${botCount} threads`;
  const fold = page.getByRole("button", { name: new RegExp(`^(Expand|Collapse) ${name}`) });
  if ((await fold.getAttribute("aria-label"))?.startsWith("Expand")) await fold.click();
  return page.getByLabel(name, { exact: true });
}

/** Clicks "New thread". The empty thread is rendered before the platform has created it. */
async function requestNewThread(): Promise<void> {
  await (await expandThreadList()).getByRole("button", { name: "New thread" }).first().click();
  await page.getByText("A fresh thread").waitFor();
}

/** Delays requests that create threads. The returned function lets them succeed or fail. */
async function holdNewThreads(): Promise<(outcome: "made" | "refused") => Promise<void>> {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route("**/v1/projects/**", async (route) => {
    await released;
    await route.continue().catch(() => {}); // The page may have aborted the request.
  });
  return async (outcome) => {
    await app.setFaults({ pace: 0, ...(outcome === "refused" && { refuse: { "/v1/projects": 503 } }) });
    release();
  };
}

/** Returns the user's messages in the open thread. */
async function sentTexts(): Promise<readonly string[]> {
  const rows = (await shownBot()).messages;
  return rows.flatMap((row) => (row.role === "user" && row.kind === "text" ? row.text : []));
}

interface TransferData {
  readonly files?: readonly { readonly name: string; readonly type: string; readonly bytes: readonly number[] }[];
  readonly text?: string;
}

/** Dispatches the events of a paste into the composer, or of a drop on an element. */
function pasteOrDrop(
  way: "paste" | "drop",
  { files = [], text = "" }: TransferData,
  on: Locator = field(),
): Promise<void> {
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
/** A TypeScript file, which browsers report as a video. */
const SOURCE = { name: "main.ts", type: "video/mp2t", bytes: [...new TextEncoder().encode("export {};")] };

async function createPicture(): Promise<{ name: string; type: string; bytes: readonly number[] }> {
  const bytes = await page.evaluate(async () => {
    const canvas = document.createElement("canvas");
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
    return [...new Uint8Array((await blob?.arrayBuffer()) ?? [])];
  });
  return { name: "shot.png", type: "image/png", bytes };
}

test("whenever a conversation opens, typed text goes to its message box", async () => {
  const name = `Scribe ${botCount}`;
  const rows = (await expandThreadList()).locator("[data-sidebar-thread-row]");
  const chooseInAllThreads = async () => {
    await page.getByRole("button", { name: "All threads" }).click();
    await page.locator("[data-thread-title]").last().click();
    await page.getByRole("dialog", { name: "All threads" }).waitFor({ state: "detached" });
  };
  const chooseInPalette = async () => {
    await page.keyboard.press("Control+k");
    await page.getByRole("combobox").fill(name);
    await page.getByRole("option", { name }).first().waitFor();
    await page.keyboard.press("Enter");
  };
  const ways: Record<string, () => Promise<void>> = {
    "the first thread": requestNewThread,
    "a second thread": requestNewThread,
    "another thread": () => rows.last().click(),
    "the open thread": () => rows.last().click(),
    "a shortcut pressed in the search field": async () => {
      await page.getByRole("searchbox").click();
      await page.keyboard.press("Control+1");
    },
    "a dialog": chooseInPalette,
    "All threads": chooseInAllThreads,
    "the open thread in All threads": chooseInAllThreads,
    "a reload": async () => {
      await page.reload();
      await field().waitFor();
    },
    "a bot beside the open settings of another": async () => {
      await page.locator("[data-sidebar-bot-row]", { hasNotText: name }).first().click();
      await page.getByRole("heading", { level: 1 }).getByRole("button").first().click();
      await page.locator("[data-bot-settings]").waitFor();
      await chooseInPalette();
      await page.locator("[data-bot-settings]", { hasText: name }).waitFor();
    },
  };
  for (const [way, open] of Object.entries(ways)) {
    await open();
    await expect.poll(isComposerFocused, { message: way }).toBe(true);
    await field().fill("");
    await page.keyboard.type("a b");
    expect(await field().inputValue(), way).toBe("a b");
    await poll(() => rows.count()).toBeLessThanOrEqual(2);
  }
  await page.getByRole("button", { name: "Close settings" }).click();
});

test("a control of a conversation returns the focus to the message box after a click, but not after a key press", async () => {
  await makeBotSay(page, "one");
  const log = page.getByRole("log");
  const copy = log.getByRole("button", { name: "Copy message" }).last();
  await field().fill("half");
  await log.getByRole("button", { name: "Message actions" }).last().click();
  await page.keyboard.type(" a");
  await copy.click();
  await page.keyboard.type(" word");
  await page.getByRole("button", { name: "Export conversation" }).click();
  await page.getByRole("menuitem", { name: "Copy as Markdown" }).click();
  await page.keyboard.type(" mo"); // The menu stays open.
  await page.getByRole("menu").waitFor();
  await page.keyboard.press("Escape");
  await page.keyboard.type("re");
  for (const name of ["Export conversation", "All threads", "Find in conversation"]) {
    const toggle = page.getByRole("button", { name });
    const opened = page.locator('[role="menu"], [role="dialog"], [role="search"]');
    await toggle.click();
    await opened.waitFor();
    await toggle.click();
    await opened.waitFor({ state: "detached" });
    await page.locator(":focus").waitFor(); // The transcript gets the focus of the find bar in the next frame.
    await page.keyboard.type("s ."); // The space must not press the button again.
  }
  await log.getByRole("article", { name: "You" }).last().getByRole("button", { name: "Message actions" }).click();
  await log.getByRole("button", { name: "Edit message" }).click();
  await page.keyboard.press("Escape");
  await page.keyboard.type(" here");
  await log.getByRole("article", { name: "You" }).last().click();
  await page.keyboard.type("!");
  await page.keyboard.press("Control+f");
  await page.getByRole("searchbox", { name: /^Find/ }).fill("one");
  await page
    .getByRole("search")
    .getByText(/^1 of /)
    .waitFor();
  await page.keyboard.press("Escape");
  await page.keyboard.type("!");
  await log.getByRole("article", { name: "You" }).last().click();
  await page
    .getByRole("heading", { level: 1 })
    .getByRole("button", { name: /^Rename / })
    .click();
  await page.keyboard.type("Visas");
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { level: 1, name: /Visas/ }).waitFor();
  await page.keyboard.type(" Go on"); // The space must not open the name again, which the words would then replace.
  expect(await field().inputValue()).toBe("half a word mores .s .s . here!! Go on");
  await copy.press("Enter");
  expect(await isComposerFocused()).toBe(false);
});

test("with a large font in a narrow window, the message box keeps enough space for words", async () => {
  const { width, height } = page.viewportSize() ?? { width: 0, height: 0 };
  await page.setViewportSize({ width: 800, height });
  await page.addStyleTag({ content: "html { font-size: 24px }" }); // What the browser's largest font setting does.
  await field().fill("one two three");
  await expect.poll(async () => (await field().boundingBox())?.width).toBeGreaterThan(120);
  await field().fill("");
  await page.setViewportSize({ width, height });
  await reload();
});

test("Enter sends once, and never during IME composition", async () => {
  const session = await page.context().newCDPSession(page);
  await field().click();
  await session.send("Input.imeSetComposition", { text: "にほん", selectionStart: 3, selectionEnd: 3 });
  await page.keyboard.press("Enter");
  expect(await sentTexts()).toEqual([]);
  await session.send("Input.insertText", { text: "日本" });
  await page.keyboard.press("Shift+Enter");
  await page.keyboard.type("two");
  await Promise.all([page.keyboard.press("Enter"), page.keyboard.press("Enter")]);
  await poll(sentTexts).toEqual(["日本\ntwo"]);
  expect(await field().inputValue()).toBe("");
});

test("a double click and a held Enter act once, not also on what takes the place or the focus", async () => {
  await pasteOrDrop("drop", { files: [PDF, SOURCE] });
  await poll(() => attachmentChips().count()).toBe(2);
  await attachmentChips().first().getByRole("button", { name: "Remove file" }).dblclick();
  expect(await attachmentChips().allInnerTexts()).toEqual([expect.stringContaining("main.ts")]);

  await requestNewThread();
  await page.getByRole("button", { name: "All threads" }).focus();
  await page.keyboard.down("Enter");
  const search = page.getByRole("dialog", { name: "All threads" }).getByRole("searchbox");
  await poll(() => search.evaluate((element) => element === document.activeElement)).toBe(true);
  await page.keyboard.down("Enter"); // The held key repeats, which must not open the first thread.
  await page.keyboard.up("Enter");
  await page.keyboard.type("Plan");
  expect(await search.inputValue()).toBe("Plan");
  await page.keyboard.press("Escape");

  await field().fill("say: one");
  await sendButton().dblclick();
  await page.keyboard.type("Next");
  expect(await field().inputValue()).toBe("Next");
});

test("attachments show as chips and reach the bot's computer intact", async () => {
  const image = await createPicture();
  const long = `${"a line\n".repeat(20)}<attached-file path="/workspace/uploads/none.txt" name="none.txt" />`;
  await pasteOrDrop("drop", { files: [PDF, SOURCE] });
  await attachmentChips().first().getByRole("button", { name: "Remove file" }).press("Enter");
  await poll(() => attachmentChips().count()).toBe(1);
  await page.keyboard.press("Enter"); // This must remove the other attachment, not send it.
  await poll(isComposerFocused).toBe(true);
  await pasteOrDrop("paste", { files: [image] });
  await pasteOrDrop("drop", { files: [PDF, SOURCE, { name: "tool.exe", type: "", bytes: [1] }] });
  await page.getByText("Unable to attach tool.exe.").waitFor();
  // The file name has no suffix, because removing the first copy has made its name available again.
  await attachmentChips().getByText("plan _A_ & B.pdf").waitFor();
  await pasteOrDrop("paste", { text: long });
  await pasteOrDrop("paste", { text: `back again\n${long}` });
  await poll(() => attachmentChips().count()).toBe(5);

  await page.getByRole("button", { name: "Preview shot.png" }).click();
  await page.getByRole("dialog", { name: "Preview shot.png" }).waitFor();
  await page.keyboard.press("Escape");
  await attachmentChips().last().getByRole("button", { name: "Display pasted text in chat box" }).press("Enter");
  await poll(() => field().inputValue()).toBe(`back again\n${long}`);
  // Enter does not send the message while an upload is running.
  await attachmentChips().getByText("Uploading…").waitFor({ state: "detached" });
  // Wait for the next frame, which moves the caret to the end and would undo the selection with which `fill` starts.
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
  await field().fill("Look:");
  await field().press("Enter");

  await poll(async () => (await sentTexts())[0]).toContain(`\n${long}\n`);
  const [text = ""] = await sentTexts();
  const paths = [...text.matchAll(/^<attached-\w+ path="([^"]+)"/gm)].map(([, path = ""]) => path).slice(0, 3);
  await poll(() => Promise.all(paths.map(bytesOnComputer))).toEqual([image.bytes, PDF.bytes, SOURCE.bytes]);
});

/** Reads a file from the open thread's computer. */
async function bytesOnComputer(path: string): Promise<readonly number[] | undefined> {
  const { threadId } = await shownBot();
  return page.evaluate(
    async ({ botId, threadId, path }) => {
      const { files } = window.orvaneSdk?.session(botId, threadId) ?? {};
      const blob = await files?.readBlob(path.replace("&amp;", "&")).catch(() => undefined);
      return blob && [...new Uint8Array(await blob.arrayBuffer())];
    },
    { botId, threadId, path },
  );
}

/** Returns the drafts in IndexedDB, which contains the only copy while localStorage is full. */
async function storedDrafts(): Promise<string> {
  const database = await databaseOfUser(page, "orvanebot.drafts");
  return page.evaluate(
    (name) =>
      new Promise<string>((resolve) => {
        const opening = indexedDB.open(name);
        opening.onsuccess = () => {
          const reading = opening.result.transaction("copies").objectStore("copies").getAll();
          reading.onsuccess = () => resolve(JSON.stringify(reading.result));
          opening.result.close();
        };
      }),
    database ?? "",
  );
}

test("a draft survives thread switches, reloads and full storage, and its files are still sent", async () => {
  await makeBotSay(page, "first");
  const openFirst = async () =>
    (await expandThreadList()).getByRole("button", { name: "Say: first", exact: true }).click();
  await page.evaluate(() => {
    for (let size = 1 << 20; size > 0; size >>= 1) {
      try {
        for (;;) localStorage.setItem(`filler ${size} ${localStorage.length}`, "x".repeat(size));
      } catch {
        // The storage is full for this size, but a smaller item may still fit.
      }
    }
  });
  const image = await createPicture();
  await field().fill("not sent yet");
  await pasteOrDrop("paste", { files: [image] });
  await attachmentChips()
    .getByText(/\d K?B$/)
    .waitFor();
  await requestNewThread();
  await poll(async () => (await shownBot()).tasks.length).toBe(2);
  expect(await field().inputValue()).toBe("");
  await openFirst();
  await poll(() => field().inputValue()).toBe("not sent yet");
  await poll(storedDrafts).toContain("shot.png");
  await reload();
  await openFirst();
  await poll(() => field().inputValue()).toBe("not sent yet");
  await page.getByRole("button", { name: "Preview shot.png" }).waitFor();
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith("filler")) localStorage.removeItem(key);
  });
  await sendButton().click();
  await poll(async () => (await sentTexts()).length).toBe(2);
  const path = /path="([^"]+)"/.exec((await sentTexts())[1] ?? "")?.[1] ?? "";
  await poll(() => bytesOnComputer(path)).toEqual(image.bytes);
});

test("a rejected message returns to the composer, or waits above it until a retry sends it once", async () => {
  const unsent = page.getByText("Not sent: “one”");
  await pasteOrDrop("drop", { files: [PDF] });
  await field().fill("one");
  await attachmentChips().waitFor();
  // The first message to a bot also creates its thread.
  let settle = await holdNewThreads();
  await sendButton().click();
  await poll(async () => [await field().inputValue(), await attachmentChips().count()]).toEqual(["", 0]);
  await settle("refused");
  await poll(async () => [await field().inputValue(), await attachmentChips().count()]).toEqual(["one", 1]);

  settle = await holdNewThreads();
  await field().press("Enter");
  await page.keyboard.type("two");
  await settle("refused");
  await unsent.waitFor();
  expect(await field().inputValue()).toBe("two");

  settle = await holdNewThreads();
  await page.getByRole("button", { name: "Retry" }).click();
  await unsent.waitFor({ state: "detached" });
  await settle("refused");
  await unsent.waitFor();

  await app.setFaults({ pace: 0 });
  await reload();
  await page.getByRole("button", { name: "Retry" }).click();
  await poll(async () => (await sentTexts()).map((text) => text.split("\n")[0])).toEqual(["one"]);
  await unsent.waitFor({ state: "detached" });
  await poll(() => field().inputValue()).toBe("two");
});

test("text typed while a thread is being created goes to that thread, and is restored if creation fails", async () => {
  const expectTyped = async (words: string) => {
    await field().click();
    await page.keyboard.type(words);
  };
  await makeBotSay(page, "old");
  await field().fill("in the old one");
  let settle = await holdNewThreads();
  await requestNewThread();
  expect(await field().inputValue()).toBe("");
  await expectTyped("say: at once");
  await page.keyboard.press("Enter");
  await expectTyped("and written on");
  await page.keyboard.press("ArrowLeft");
  await settle("made");
  await poll(sentTexts).toEqual(["say: at once"]);
  await messageText(page, "at once").waitFor();
  await page.keyboard.type("--");
  expect(await field().inputValue()).toBe("and written o--n");
  await waitUntilIdle(page);

  settle = await holdNewThreads();
  await requestNewThread();
  await expectTyped("not lost");
  await settle("refused");
  await poll(() => field().inputValue()).toBe("and written o--n\n\nnot lost");
  await messageText(page, "at once").waitFor();
});

test("while a thread loads, nothing can be written to the previous one", async () => {
  const thread = async (name: string) => (await expandThreadList()).getByRole("button", { name, exact: true });
  await makeBotSay(page, "here");
  const otherDevice = await app.signIn(await app.browser.newContext());
  const { threadId } = (await callApi(otherDevice, "POST", `/api/bots/${botId}/tasks`)).bot;
  await callApi(otherDevice, "PATCH", `/api/bots/${botId}/tasks/${threadId}`, { title: "Elsewhere" });
  await otherDevice.context().close();
  await reload();
  const elsewhere = await thread("Elsewhere");
  await elsewhere.waitFor();

  await app.setFaults({ delay: { "/v1/": 60_000 } });
  await elsewhere.click();
  const canTakeFocus = await field().evaluate((element) => {
    element.focus();
    return element === document.activeElement;
  });
  expect(canTakeFocus).toBe(false);
  await page.getByRole("heading", { name: "Elsewhere" }).waitFor();
  expect(await field().count()).toBe(0);
  await (await thread("Say: here")).click();
  await poll(isComposerFocused).toBe(true);

  await elsewhere.click();
  await app.setFaults({ pace: 0 }); // Ends the delays.
  await page.getByText("A fresh thread").waitFor();
  await poll(isComposerFocused).toBe(true);
});

test("a working bot can be steered and stopped from the composer, and its timer goes on after a reload", async () => {
  await callApi(page, "PATCH", `/api/bots/${botId}`, { approvalRules: { run: "allow" } });
  await sendMessage(page, "run `sleep 300`");
  await poll(() => field().getAttribute("placeholder")).toContain("is working — send a message");
  await poll(sentTexts).toHaveLength(1);
  const activity = page.getByRole("log").locator("p", { hasText: "Running a command" });
  await activity.waitFor();
  await field().fill("hurry");
  await page.getByRole("button", { name: "Send now, while it works" }).click();
  await poll(sentTexts).toEqual(["run `sleep 300`", "hurry"]);
  expect(await activity.isVisible()).toBe(true);

  const timer = page.getByRole("log").getByText(/^\d+s$/);
  const secondsWorked = async () => Number.parseInt(await timer.innerText(), 10);
  await poll(secondsWorked).toBeGreaterThan(3);
  await page.reload();
  // The turn's start is now the time of the message, which can differ by a second. A restarted timer shows 0 or 1.
  expect(await secondsWorked()).toBeGreaterThan(2);
  await page.locator("[data-tour=composer]").getByRole("button", { name: "Stop" }).press("Enter");
  await poll(() => field().getAttribute("placeholder")).toMatch(/^Message /);
  await poll(isComposerFocused).toBe(true);
});

test("commands and mentions can be completed with the keyboard alone", async () => {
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
  expect(await field().inputValue()).toMatch(/^ask @\w[\w ]* $/);
});

test("undo restores deleted text, but never a sent message", async () => {
  await makeBotSay(page, "one");
  // Insert each word at once: the browser groups typed keys into undo steps unpredictably.
  await page.keyboard.insertText("precious");
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Control+x");
  await page.keyboard.insertText("other");
  const texts = new Set<string>();
  for (let press = 0; press < 6; press++) {
    await page.keyboard.press("Control+z");
    texts.add(await field().inputValue());
  }
  expect(texts).toEqual(new Set(["", "precious"]));
});

test("the keyboard alone can reply to a message, also when the focused Watch button disappears", async () => {
  await makeBotSay(page, "hello");
  await sendMessage(page, "think for 300 seconds");
  const thread = page.getByRole("log");
  await thread.getByText("1 … 2 …").waitFor(); // The message must have arrived, or the interrupt would come before it.
  await thread.getByRole("button", { name: "Watch" }).focus();
  await callApi(page, "POST", `/api/bots/${botId}/interrupt`); // Ends the turn without moving the focus.
  await waitUntilIdle(page);
  await thread.and(page.locator(":focus")).waitFor();

  const pressUntilFocused = async (key: string, name: string) => {
    const goal = thread.getByRole("button", { name, exact: true }).and(page.locator(":focus"));
    do {
      await page.keyboard.press(key);
      await thread.locator(":focus").waitFor(); // A row that disappears passes the focus on a moment later.
    } while ((await goal.count()) === 0);
  };
  await pressUntilFocused("Shift+Tab", "Message actions");
  await pressUntilFocused("Tab", "Reply to message");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Cancel reply" }).waitFor();
  await poll(isComposerFocused).toBe(true);

  // If the transcript itself has the focus, Shift+Tab moves the focus out of it, as usual.
  await thread.press("Shift+Tab");
  expect(await thread.locator(":focus").count()).toBe(0);
});

test("an unfinished comment on a reply stays with its thread", async () => {
  await makeBotSay(page, "hello");
  const commentOnReply = async () => {
    await messageText(page, "hello").click({ clickCount: 3 });
    await page.getByRole("button", { name: "Comment" }).click();
  };
  const comment = page.getByRole("dialog", { name: "Add a comment" }).getByRole("textbox");
  await commentOnReply();
  await comment.fill("Say it louder");
  await page.locator("[data-sidebar-bot-row]", { hasText: "Juno" }).click();
  await page.getByRole("textbox", { name: "Message Juno" }).waitFor();
  expect(await comment.count()).toBe(0);

  await openBot();
  await commentOnReply();
  await poll(() => comment.inputValue()).toBe("Say it louder");
  await page.keyboard.type(", please");
  await page.keyboard.press("Control+Enter");
  await attachmentChips().getByText("Say it louder, please").waitFor();
});

test("a comment quotes all selected text, and a formula as its source", async () => {
  await sendMessage(page, `say: So $x^2$ ${"grows-".repeat(400)}forever`);
  await waitUntilIdle(page);
  await page
    .getByRole("log")
    .locator("p", { has: page.locator(".katex") })
    .selectText();
  await page.keyboard.press("Shift"); // the app reads the selection after a key or click
  await page.getByRole("button", { name: "Comment" }).click();
  const comment = page.getByRole("dialog", { name: "Add a comment" });
  await comment.getByText(/^So \$x\^2\$ (grows-)+forever$/).waitFor();
  await page.keyboard.press("Escape");
});

test("the reasoning effort persists across a reload, and is reverted when saving fails", async () => {
  const effortControl = () => page.getByRole("button", { name: /^Reasoning effort/ });
  await effortControl().click();
  const saved = page.waitForResponse(
    (response) => response.request().method() === "PUT" && /policy$/.test(response.url()),
  );
  await page.getByRole("slider", { name: "Reasoning effort" }).press("ArrowRight");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Reasoning effort: High" }).waitFor();
  await saved;
  await reload();
  await page.getByRole("button", { name: "Reasoning effort: High" }).click();
  await page.route("**/gateway/routing-policy", (route) =>
    route.request().method() === "PUT"
      ? route.fulfill({ status: 403, json: { message: "Not yours" } })
      : route.continue(),
  );
  await page.getByRole("button", { name: "Low", exact: true }).click();
  await page.getByText("Couldn't save the effort: Not yours").waitFor();
  await page.getByRole("button", { name: "Reasoning effort: High" }).waitFor();
  await page.keyboard.type("Next");
  expect(await field().inputValue()).toBe("Next");
  await field().fill("");
});

test("an approval level chosen before the first message is saved on the new thread, or reverted with an error", async () => {
  const effortLevel = (name: string) => page.getByRole("button", { name: `${name} for Orvane` });
  const chooseAuto = async (outcome: "made" | "refused") => {
    await effortLevel("Ask for approval").click();
    const settle = await holdNewThreads();
    await page.getByRole("menuitemradio", { name: /^Approve for me/ }).click();
    await effortLevel("Approve for me").waitFor();
    await settle(outcome);
  };
  await chooseAuto("refused");
  await page.getByText("Refused on purpose").waitFor();
  await chooseAuto("made");
  await poll(async () => (await shownBot()).tasks).toMatchObject([{ approvalMode: "auto" }]);
  await reload();
  await effortLevel("Approve for me").waitFor();
  expect((await shownBot()).approvalMode).toBe("ask");
});
