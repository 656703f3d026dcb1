// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { botDraftId } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { pendingShare } from "@/lib/phone/incoming-shares";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { ShareTargetPicker } from "./share-target-picker";

test("what another app shares does not go to a room's thread, where other members could ask the bot about it", async () => {
  vi.stubGlobal("fetch", async () => Response.json({}));
  const store = createAppStore();
  const tasks = [fakeTask("room", { isForRoom: true }), fakeTask("own")];
  const bots = [fakeBot("Bo", { threadId: "room", tasks })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  pendingShare.change({ payload: { text: "My payslip", uris: [] } });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <ShareTargetPicker />
    </AppStoreContext>,
  );
  await click(button("Bo"));
  expect(["room", "own"].map((threadId) => readDraft(botDraftId("Bo", threadId)).text)).toEqual(["", "My payslip"]);
  await page.unmount();
  vi.unstubAllGlobals();
});
