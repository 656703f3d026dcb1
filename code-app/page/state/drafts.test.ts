// @vitest-environment happy-dom
import { IDBFactory } from "fake-indexeddb";
import { expect, test, vi } from "vitest";

test("a pop-out shows the main window's drafts, not those of an earlier pop-out, which may have been sent", async () => {
  localStorage.setItem("draft.sent", "Sent from the main window");
  vi.stubGlobal("orvaneHost", { invoke: async () => ({ "draft.typed": "Typed in the main window" }) });
  const { updatePageState } = await import("./store");
  const { draftsForPane, loadSharedDrafts } = await import("./drafts");
  updatePageState({ isPopOut: true });
  await loadSharedDrafts();
  expect(draftsForPane()).toEqual({ "draft.typed": "Typed in the main window" });
});

test("after a crash, drafts are as they were, although localStorage was not written to disk", async () => {
  localStorage.clear();
  vi.stubGlobal("indexedDB", new IDBFactory());
  let change = (_draft: { key: string; text: string }) => {};
  vi.stubGlobal("orvaneHost", {
    on: (_channel: string, listener: typeof change) => {
      change = listener;
    },
  });
  const openPage = async () => {
    vi.resetModules();
    const { draftsForPane, loadSharedDrafts } = await import("./drafts");
    await loadSharedDrafts();
    return draftsForPane();
  };
  await openPage();
  change({ key: "draft.a", text: "Typed" });
  change({ key: "draft.sent", text: "Sent since" });
  const onDisk = Object.entries({ ...localStorage });
  change({ key: "draft.a", text: "Typed to its end" });
  change({ key: "draft.sent", text: "" });

  localStorage.clear();
  for (const [key, text] of onDisk) localStorage.setItem(key, text);
  expect(await openPage()).toEqual({ "draft.a": "Typed to its end" });
  // That load has restored localStorage, so the drafts remain even if IndexedDB is lost.
  vi.stubGlobal("indexedDB", new IDBFactory());
  expect(await openPage()).toEqual({ "draft.a": "Typed to its end" });
});
