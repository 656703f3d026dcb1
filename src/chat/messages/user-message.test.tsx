// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeText, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, renderPage } from "@/ui/test-page";
import { ChatThreadContext } from "../chat-thread";
import { UserMessage } from "./user-message";

test("on the phone, a message with only a picture shows what it replies to, and a long press opens its actions", async () => {
  installFakeBackend();
  const text = '<attached-image path="/workspace/uploads/cat.png" name="cat.png" />';
  const message = fakeText("m2", { role: "user", text, replyToId: "m1" });
  const store = createAppStore();
  const bots = [fakeBot("b1", { messages: [fakeText("m1", { text: "Which animal?" }), message] })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const thread = {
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
  const { unmount } = await renderPage(
    <AppStoreContext value={store}>
      <ChatThreadContext value={thread}>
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
