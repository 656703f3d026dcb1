// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { z } from "zod";
import type { ChatMessage } from "@/lib/records/message";
import { fillLocalStorage } from "@/lib/storage/fake-full-storage";
import { waitForDatabase } from "@/lib/storage/wait-for-database";
import { groupDraftId } from "./draft";

vi.mock("@/lib/session/identity", async (load) => ({ ...(await load<object>()), currentIdentity: () => ({}) }));

const ID = groupDraftId("g", "t");

const asksBeforeClosing = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));

let stopPersistence = () => {};

/** Simulates a page reload: only persisted state survives. */
async function reload(userId?: string) {
  await hidePage();
  vi.resetModules();
  if (userId) (await import("@/lib/storage/browser-owner")).claimBrowserForUser(userId);
  const page = { ...(await import("./drafts")), ...(await import("./outbox")) };
  stopPersistence = await page.startDraftPersistence();
  return page;
}

async function hidePage(): Promise<void> {
  window.dispatchEvent(new Event("pagehide"));
  stopPersistence();
  await waitForDatabase();
}

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("indexedDB", new IDBFactory());
});
afterEach(async () => {
  await hidePage();
  vi.unstubAllGlobals();
});

test("a draft survives a reload, even when localStorage is full", async () => {
  let page = await reload();
  page.editDraft(ID, { text: "before" });
  page = await reload();
  expect(page.readDraft(ID).text).toBe("before");
  const endFull = fillLocalStorage();
  page.editDraft(ID, { text: "after", replyToId: "m" });
  page = await reload();
  endFull();
  expect(page.readDraft(ID)).toMatchObject({ text: "after", replyToId: "m" });
  page.editDraft(ID, { text: "", replyToId: undefined });
  page = await reload();
  expect(page.readDraft(ID)).toMatchObject({ text: "", replyToId: undefined });
});

test("what one user left unsent is there when they sign in again, and nobody else gets it", async () => {
  const loadInputs = () => import("./kept-input");
  let page = await reload("ann");
  page.editDraft(ID, { text: "Ann's" });
  page.moveDraftToOutbox(ID, "t", "Ann's");
  page.editDraft(ID, { text: "Ann's next" });
  (await loadInputs()).keepInput("soul", "Ann's");
  const annsTab = page;

  page = await reload("ben");
  expect(page.readDraft(ID)).toMatchObject({ text: "", outbox: [] });
  expect((await loadInputs()).readKeptInput("soul", z.string())).toBeUndefined();
  page.editDraft(ID, { text: "Ben's" });
  annsTab.editDraft(ID, { text: "Ann's last" }); // Ann's tab has not noticed yet that Ben signed in elsewhere
  await waitForDatabase(250);

  page = await reload("ann");
  expect(page.readDraft(ID)).toMatchObject({ text: "Ann's last", outbox: [{ text: "Ann's" }] });
  expect((await loadInputs()).readKeptInput("soul", z.string())).toBe("Ann's");
  expect((await reload("ben")).readDraft(ID).text).toBe("Ben's");

  localStorage.clear(); // simulates a browser that was killed before it had flushed localStorage to disk
  expect((await reload("ben")).readDraft(ID).text).toBe("Ben's");
  expect((await reload("ann")).readDraft(ID).text).toBe("Ann's last");
});

test("a draft typed just before a reload survives a crash that loses localStorage", async () => {
  const database = indexedDB;
  (await reload()).editDraft(ID, { text: "last words" });
  vi.stubGlobal("indexedDB", new IDBFactory()); // the write at unload never commits
  await hidePage();
  vi.stubGlobal("indexedDB", database);
  await reload();
  localStorage.clear();
  expect((await reload()).readDraft(ID).text).toBe("last words");
});

test("a crash between two writes of a sent or returned message loses nothing", async () => {
  const stored = new Map<string, string>();
  const states: string[] = [];
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, value: string) {
      stored.set(key, value);
      states.push([...stored.values()].join(" "));
    },
    clear: () => stored.clear(),
  });
  const page = await reload();
  page.editDraft(ID, { text: "precious" });
  window.dispatchEvent(new Event("pagehide"));
  states.length = 0;
  const sent = page.moveDraftToOutbox(ID, "t", "precious");
  window.dispatchEvent(new Event("pagehide"));
  page.restoreSentMessage(sent);
  window.dispatchEvent(new Event("pagehide"));
  expect(states.length).toBeGreaterThan(4);
  expect(states.filter((state) => !state.includes("precious"))).toEqual([]);
});

test("a crash right after sending keeps the message, even if only one write reached the disk", async () => {
  const page = await reload();
  page.editDraft(ID, { text: "a" });
  await hidePage();
  const database = indexedDB;
  const lost = new IDBFactory();
  let writes = 0;
  vi.stubGlobal("indexedDB", { open: (name: string) => (writes++ === 0 ? database : lost).open(name, 1) });
  page.moveDraftToOutbox(ID, "t", "a");
  await hidePage();
  vi.stubGlobal("indexedDB", database);
  localStorage.clear();
  expect((await reload()).readDraft(ID)).toMatchObject({ text: "", outbox: [{ text: "a" }] });
});

test("prompts before unload while a draft is not persisted", async () => {
  const page = await reload();
  page.editDraft(ID, { text: "small" });
  expect(asksBeforeClosing()).toBe(false);
  const full = vi.spyOn(localStorage, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  onTestFinished(() => full.mockRestore());
  page.editDraft(ID, { text: "huge" });
  expect(asksBeforeClosing()).toBe(true);
  await vi.waitFor(() => expect(asksBeforeClosing()).toBe(false));
});

test("a sent draft does not reappear if the browser exited before flushing localStorage", async () => {
  let page = await reload();
  page.editDraft(ID, { text: "sent" });
  page = await reload();
  const onDisk = { ...localStorage };
  page.editDraft(ID, { text: "" });
  await hidePage();
  localStorage.clear();
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value);
  expect((await reload()).readDraft(ID).text).toBe("");
  expect((await reload()).readDraft(ID).text).toBe("");
});

test.each(["[]", "{", '{"group:g:t":5}'])("ignores the invalid stored value %s", async (stored) => {
  localStorage.setItem("vym-drafts", stored);
  expect((await reload()).readDraft(ID).text).toBe("");
});

test("a reload drops invalid attachments and images that were still uploading", async () => {
  const file = { kind: "file", id: "a", path: "/workspace/uploads/a", name: "a", size: 1 } as const;
  const image = { ...file, kind: "image", id: "b", mime: "image/png" } as const;
  const paste = { kind: "paste", id: "c", text: "x", size: 1, lines: 1 } as const;
  localStorage.setItem("vym-draft-attachments", JSON.stringify({ [ID]: [{ ...file, id: undefined }, paste] }));
  let page = await reload();
  expect(page.readDraft(ID).attachments).toEqual([paste]);
  page.addDraftAttachments(ID, [image, { ...image, id: "d", path: "", previewUrl: "blob:x" }]);
  page = await reload();
  expect(page.readDraft(ID).attachments).toEqual([paste, image]);
});

test("the draft of a deleted thread goes to the next thread, although the old message box would take it back", async () => {
  const page = await reload();
  const { moveDraft, moveDeletedDraft } = await import("./move-draft");
  page.editDraft(ID, { text: "half a thought" });
  page.subscribeDraft("next", () => moveDraft("next", ID));
  moveDeletedDraft(ID, "next");
  expect([page.readDraft(ID).text, page.readDraft("next").text]).toEqual(["", "half a thought"]);
});

test("text that two windows move to a new thread is there once", async () => {
  const openWindow = async () => {
    vi.resetModules();
    return { ...(await import("./drafts")), ...(await import("./move-draft")) };
  };
  const [first, second] = [await openWindow(), await openWindow()];
  first.editDraft("threadless", { text: "more words" });
  await vi.waitFor(() => expect(localStorage.getItem("vym-drafts")).toContain("more words"));
  expect(second.readDraft("threadless").text).toBe("more words");
  first.moveDraft("threadless", ID);
  await vi.waitFor(() => expect(localStorage.getItem("vym-drafts")).toContain(ID));
  second.moveDraft("threadless", ID);
  expect([first, second].map((window) => window.readDraft(ID).text)).toEqual(["more words", "more words"]);
});

test("a pending attach operation follows its draft when the draft is moved, and is not ended by a reload unasked", async () => {
  const { isAttaching, whileAttaching } = await reload().then(() => import("./attaching"));
  const { moveDraft } = await import("./move-draft");
  await whileAttaching("before", async (attaching) => {
    moveDraft("before", ID);
    expect([attaching.draftId, isAttaching("before"), isAttaching(ID)]).toEqual([ID, false, true]);
    await undefined; // the operation has started
    expect(asksBeforeClosing()).toBe(true);
  });
  expect([isAttaching(ID), asksBeforeClosing()]).toEqual([false, false]);
});

test("a rejected message is restored and reuses its send id until it is edited", async () => {
  const page = await reload();
  page.editDraft(ID, { text: "a", replyToId: "m", channelMode: "goal" });
  const sent = page.moveDraftToOutbox(ID, "t", "a");
  expect(page.readDraft(ID)).toMatchObject({ text: "", replyToId: undefined, channelMode: "chat" });
  expect(page.restoreSentMessage(sent)).toBe("restored");
  expect(page.readDraft(ID)).toMatchObject({ text: "a", replyToId: "m", channelMode: "goal", outbox: [] });
  expect(page.moveDraftToOutbox(ID, "t", "a").item.sendId).toBe(sent.item.sendId);
  page.editDraft(ID, { text: "b" });
  expect(page.moveDraftToOutbox(ID, "t", "b").item.sendId).not.toBe(sent.item.sendId);
});

test("a message is listed as unsent if the user has typed since, or the page closed before delivery", async () => {
  let page = await reload();
  const unsentOf = (messages: readonly ChatMessage[] = []) => {
    const { unsent, arrived } = page.unsentMessages(page.readDraft(ID).outbox, messages);
    return [unsent.map(({ text }) => text), arrived.map(({ text }) => text)];
  };
  page.editDraft(ID, { text: "a" });
  const first = page.moveDraftToOutbox(ID, "t", "a");
  page.editDraft(ID, { text: "b" });
  expect(page.restoreSentMessage(first)).toBe("outbox");
  page.moveDraftToOutbox(ID, "t", "b");
  expect(unsentOf()).toEqual([["a"], []]);
  page = await reload();
  expect(unsentOf()).toEqual([["a", "b"], []]);
  expect(unsentOf([{ id: "m", role: "user", kind: "text", text: "b", at: Date.now() }])).toEqual([["a"], ["b"]]);
});

test("sending clears the persisted draft at once, in case the page crashes", async () => {
  let page = await reload();
  page.editDraft(ID, { text: "a" });
  page = await reload();
  page.moveDraftToOutbox(ID, "t", "a");
  await Promise.resolve();
  const { readStoredDraft } = await import("./stored-drafts");
  expect(readStoredDraft(ID)).toMatchObject({ text: "", outbox: [{ text: "a" }] });
});

test("a window that was open already goes on with what another one has typed or sent", async () => {
  const one = await reload();
  expect(one.readDraft(ID).text).toBe("");
  const other = await reload();
  const stop = await one.startDraftPersistence(); // `reload` has ended the first persistence
  onTestFinished(stop);
  const note = { kind: "file", id: "f", size: 1, path: "/a.txt", name: "a.txt" } as const;
  other.editDraft(ID, { text: "from the other window", attachments: [note] });
  const changeArrives = async () => {
    await waitForDatabase(250);
    window.dispatchEvent(new StorageEvent("storage", { key: "vym-drafts" }));
  };
  await changeArrives();
  await vi.waitFor(() =>
    expect(one.readDraft(ID)).toMatchObject({ text: "from the other window", attachments: [note] }),
  );
  one.appendToDraft(ID, "and on");
  await changeArrives();
  await vi.waitFor(() => expect(other.readDraft(ID).text).toBe("from the other window\n\nand on"));
  other.moveDraftToOutbox(ID, "t", "sent");
  await changeArrives();
  await vi.waitFor(() => expect(one.readDraft(ID)).toMatchObject({ text: "", attachments: [] }));
});

test("two windows preserve each other's unsent messages, and only one retries each", async () => {
  const one = await reload();
  const other = await reload();
  const parkDraft = async (page: typeof one, text: string) => {
    page.editDraft(ID, { text });
    const sent = page.moveDraftToOutbox(ID, "t", text);
    page.editDraft(ID, { text: "written on" });
    page.restoreSentMessage(sent);
    await Promise.resolve();
    return sent.item.sendId;
  };
  other.readDraft(ID);
  const first = await parkDraft(one, "a");
  await parkDraft(other, "b");
  const third = await reload();
  const outboxTexts = () => third.readDraft(ID).outbox.map(({ text }) => text);
  expect(outboxTexts()).toEqual(["a", "b"]);
  one.setOutboxItemAwaited(ID, first, true);
  await Promise.resolve();
  window.dispatchEvent(new StorageEvent("storage", { key: "vym-draft-outbox" }));
  expect(outboxTexts()).toEqual(["b"]);
});
