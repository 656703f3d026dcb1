// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { PhoneBotRow } from "./phone-bot-row";

test.each([
  ["waits in another thread", { busy: true }, { activity: "waiting-on-you" }, "Waiting for you…"],
  ["works in another thread", {}, { busy: true, activity: "working" }, "Working…"],
  ["is idle", {}, {}, "A painter"],
] as const)("the row of a bot that %s says so", async (_state, fields, otherThread, text) => {
  const store = createAppStore();
  const bot = fakeBot("b", { title: "A painter", tasks: [fakeTask("b-t1"), fakeTask("t2", otherThread)], ...fields });
  store.dispatch({ type: "hydrate", bots: [bot], groups: [], sections: [], computerControl: {} });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <PhoneBotRow botId="b" onMenu={() => {}} />
    </AppStoreContext>,
  );
  expect(document.body.textContent).toContain(text);
  await page.unmount();
});
