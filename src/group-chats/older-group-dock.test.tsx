// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { groupDraftId } from "@/lib/drafts/draft";
import { editDraft } from "@/lib/drafts/drafts";
import { createAppStore } from "@/store/app-store";
import { fakeGroup } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, renderPage } from "@/ui/test-page";
import { OlderGroupDock } from "./older-group-dock";

test("what the user was writing when a group chat became read-only can be copied", async () => {
  const group = fakeGroup("g");
  editDraft(groupDraftId(group.id, group.threadId), { text: "half a thought" });
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <OlderGroupDock group={group} />
    </AppStoreContext>,
  );
  expect(document.body.textContent).toContain("half a thought");
  expect(button("Copy message text")).toBeDefined();
});
