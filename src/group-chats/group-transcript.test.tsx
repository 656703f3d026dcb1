// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeGroup, fakeText } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { GroupTranscript } from "./group-transcript";

test.each([
  { waitingBotId: undefined, isShownWorking: true },
  { waitingBotId: "ada", isShownWorking: false },
])("the speaking bot is shown as working unless it waits for the user ($waitingBotId)", async (state) => {
  const { waitingBotId, isShownWorking } = state;
  const group = fakeGroup("g", {
    tasks: [{ threadId: "g-t1", title: "", createdAt: 1, waitingBotId }],
    messages: [fakeText("m", { role: "user", text: "Tidy up" })],
    busyBotId: "ada",
    working: true,
  });
  const page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <GroupTranscript group={group} members={[fakeBot("ada", { name: "Ada" })]} isPhone={false} />
    </AppStoreContext>,
  );
  expect(document.body.textContent?.includes("Ada is working")).toBe(isShownWorking);
  await page.unmount();
});
