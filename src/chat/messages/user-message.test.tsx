// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeText, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, renderPage } from "@/ui/test-page";
import { type ChatThread, ChatThreadContext } from "../chat-thread";
import { ActionButtons } from "./action-buttons";
import { UserMessage } from "./user-message";

const THREAD: ChatThread = {
  botId: "b1",
  threadId: "b1-t1",
  botName: "Ada",
  draftId: "d",
  peers: [],
  showsToolCalls: true,
  isSimple: false,
  isPhone: true,
  startEdit: () => {},
};

test("on the phone, a message with only a picture shows what it replies to, and a long press opens its actions", async () => {
  installFakeBackend();
  const text = '<attached-image path="/workspace/uploads/cat.png" name="cat.png" />';
  const message = fakeText("m2", { role: "user", text, replyToId: "m1" });
  const store = createAppStore();
  const bots = [fakeBot("b1", { messages: [fakeText("m1", { text: "Which animal?" }), message] })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const { unmount } = await renderPage(
    <AppStoreContext value={store}>
      <ChatThreadContext value={THREAD}>
        <UserMessage message={message} />
      </ChatThreadContext>
    </AppStoreContext>,
  );
  expect(document.body.textContent).toContain("Which animal?");
  const picture = document.querySelector("figure");
  await act(async () => picture?.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true })));
  expect(button("Reply")).toBeDefined();
  await unmount();
});

test("a second click while a branch is being created does not create another thread", async () => {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const message = fakeText("m1");
  store.dispatch({ type: "botAdded", bot: fakeBot("b1", { messages: [message], activeLeafId: "m1" }) });
  const { unmount } = await renderPage(
    <AppStoreContext value={store}>
      <ChatThreadContext value={THREAD}>
        <ActionButtons acted={{ message, text: "", isEditable: false, isLastAnswer: false }} />
      </ChatThreadContext>
    </AppStoreContext>,
  );
  for (let click = 0; click < 2; click++) await act(async () => button("Branch from here").click());
  expect(requests.map(({ route }) => route)).toEqual(["POST /api/bots/b1/tasks"]);
  await unmount();
});
