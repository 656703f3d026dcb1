// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { TeamMapBotTile } from "./team-map-bot-tile";

test("a bot that works in one thread and waits for the user in another is shown as waiting", async () => {
  const tasks = [fakeTask("b-t1", { busy: true }), fakeTask("t2", { activity: "waiting-on-you" })];
  const page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <TeamMapBotTile
        bot={fakeBot("b", { busy: true, activity: "working", tasks })}
        isSelected={false}
        isMoving={false}
        isConnected={false}
        canArrange={false}
      />
    </AppStoreContext>,
  );
  expect(document.body.textContent).toContain("Waiting for you");
  await page.unmount();
});
