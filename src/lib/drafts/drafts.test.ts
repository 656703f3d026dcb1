// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { groupDraftId } from "./draft";

const ID = groupDraftId("g", "t");

let forgetPage = () => {};

/** The page after a reload: only what is kept is left. */
async function reload() {
  await leave();
  vi.resetModules();
  const page = { ...(await import("./drafts")), ...(await import("./outbox")) };
  forgetPage = await page.keepDrafts();
  return page;
}

async function leave(): Promise<void> {
  window.dispatchEvent(new Event("pagehide"));
  forgetPage();
  await new Promise((resolve) => setTimeout(resolve, 20));
}

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("indexedDB", new IDBFactory());
});
afterEach(async () => {
  await leave();
  vi.unstubAllGlobals();
});

test("a draft is there after a reload, also when browser storage was full", async () => {
  let page = await reload();
  page.editDraft(ID, { text: "before" });
  page = await reload();
  expect(page.readDraft(ID).text).toBe("before");
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  page.editDraft(ID, { text: "after", replyToId: "m" });
  page = await reload();
  full.mockRestore();
  expect(page.readDraft(ID)).toMatchObject({ text: "after", replyToId: "m" });
  page.editDraft(ID, { text: "", replyToId: undefined });
  page = await reload();
  expect(page.readDraft(ID)).toMatchObject({ text: "", replyToId: undefined });
});

test("leaving asks first for as long as a draft is in the page only", async () => {
  const asks = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const page = await reload();
  page.editDraft(ID, { text: "small" });
  expect(asks()).toBe(false);
  const full = vi.spyOn(localStorage, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  onTestFinished(() => full.mockRestore());
  page.editDraft(ID, { text: "huge" });
  expect(asks()).toBe(true);
  await vi.waitFor(() => expect(asks()).toBe(false));
});

test("what was sent does not come back when the browser ended before its storage reached the disk", async () => {
  let page = await reload();
  page.editDraft(ID, { text: "sent" });
  page = await reload();
  const onDisk = { ...localStorage };
  page.editDraft(ID, { text: "" });
  await leave();
  localStorage.clear();
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value);
  expect((await reload()).readDraft(ID).text).toBe("");
  expect((await reload()).readDraft(ID).text).toBe("");
});

test.each(["[]", "{", '{"group:g:t":5}'])("%s in storage is no draft", async (stored) => {
  localStorage.setItem("vym-drafts", stored);
  expect((await reload()).readDraft(ID).text).toBe("");
});

test("of damaged attachments the others stay, and a picture that was on its way is gone", async () => {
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

test("what is being attached holds back the draft that it was meant for, also after that has moved", async () => {
  const { isAttaching, whileAttaching } = await reload().then(() => import("./attaching"));
  const { moveDraft } = await import("./move-draft");
  await whileAttaching("before", async (attaching) => {
    moveDraft("before", ID);
    expect([attaching.draftId, isAttaching("before"), isAttaching(ID)]).toEqual([ID, false, true]);
  });
  expect(isAttaching(ID)).toBe(false);
});

test("a refused message comes back as it was, and keeps its id until it is changed", async () => {
  const page = await reload();
  page.editDraft(ID, { text: "a", replyToId: "m", channelMode: "goal" });
  const sent = page.sendOffDraft(ID, "t", "a");
  expect(page.readDraft(ID)).toMatchObject({ text: "", replyToId: undefined, channelMode: "chat" });
  expect(page.restoreSentMessage(sent)).toBe("restored");
  expect(page.readDraft(ID)).toMatchObject({ text: "a", replyToId: "m", channelMode: "goal", outbox: [] });
  expect(page.sendOffDraft(ID, "t", "a").item.sendId).toBe(sent.item.sendId);
  page.editDraft(ID, { text: "b" });
  expect(page.sendOffDraft(ID, "t", "b").item.sendId).not.toBe(sent.item.sendId);
});

test("a message is told of as not sent once the person has written on, or the page ended before it was taken", async () => {
  let page = await reload();
  const unsentOf = (messages: readonly ChatMessage[] = []) => {
    const { unsent, arrived } = page.unsentMessages(page.readDraft(ID).outbox, messages);
    return [unsent.map(({ text }) => text), arrived.map(({ text }) => text)];
  };
  page.editDraft(ID, { text: "a" });
  const first = page.sendOffDraft(ID, "t", "a");
  page.editDraft(ID, { text: "b" });
  expect(page.restoreSentMessage(first)).toBe("outbox");
  page.sendOffDraft(ID, "t", "b");
  expect(unsentOf()).toEqual([["a"], []]);
  page = await reload();
  expect(unsentOf()).toEqual([["a", "b"], []]);
  expect(unsentOf([{ id: "m", role: "user", kind: "text", text: "b", at: Date.now() }])).toEqual([["a"], ["b"]]);
});

test("a sent message has left the kept box at once, should the page crash", async () => {
  let page = await reload();
  page.editDraft(ID, { text: "a" });
  page = await reload();
  page.sendOffDraft(ID, "t", "a");
  await Promise.resolve();
  const { readKeptDraft } = await import("./kept-drafts");
  expect(readKeptDraft(ID)).toMatchObject({ text: "", outbox: [{ text: "a" }] });
});

test("two windows lose none of each other's unsent messages, and only one sends it again", async () => {
  const one = await reload();
  const other = await reload();
  const park = async (page: typeof one, text: string) => {
    page.editDraft(ID, { text });
    const sent = page.sendOffDraft(ID, "t", text);
    page.editDraft(ID, { text: "written on" });
    page.restoreSentMessage(sent);
    await Promise.resolve();
    return sent.item.sendId;
  };
  other.readDraft(ID);
  const first = await park(one, "a");
  await park(other, "b");
  const third = await reload();
  const shown = () => third.readDraft(ID).outbox.map(({ text }) => text);
  expect(shown()).toEqual(["a", "b"]);
  one.awaitOutboxItem(ID, first, true);
  await Promise.resolve();
  window.dispatchEvent(new StorageEvent("storage", { key: "vym-draft-outbox" }));
  expect(shown()).toEqual(["b"]);
});
