// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeGroup, fakeText, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { GroupChatView } from "./group-chat-view";

afterEach(() => vi.unstubAllGlobals());

test.each([
  { memberIds: ["own"], isExplained: true }, // this bot belongs to the user's previous account
  { memberIds: ["own"], messages: [fakeText("a notice of the relay")], isExplained: true },
  {
    memberIds: ["own"],
    messages: [fakeText("1", { from: { botId: "own", name: "", color: "" } })],
    isExplained: false,
  },
  { memberIds: ["own", "ada"], isExplained: false },
])("a group chat says why its bots' answers are missing (%o)", async ({ isExplained, ...fields }) => {
  installFakeBackend();
  const store = createAppStore();
  store.dispatch({ type: "hydrate", bots: [fakeBot("ada")], groups: [], sections: [], computerControl: {} });
  const group = fakeGroup("g", { ...fields, setupSkippedAt: 1 });
  await renderPage(
    <AppStoreContext value={store}>
      <GroupChatView group={group} />
    </AppStoreContext>,
  );
  const text = document.body.textContent ?? "";
  expect(text.includes("their answers are not shown")).toBe(isExplained);
});
