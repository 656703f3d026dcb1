// @vitest-environment happy-dom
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
