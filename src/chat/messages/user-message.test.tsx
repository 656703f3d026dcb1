// @vitest-environment happy-dom
import { act, type ReactNode } from "react";
import { expect, test } from "vitest";
import { noteAttachment } from "@/lib/attachments/note";
import { composeRequestText } from "@/lib/attachments/request-text";
import { keepInput } from "@/lib/drafts/kept-input";
import { type AppStore, createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, fakeText, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, renderPage } from "@/ui/test-page";
import { type ChatThread, ChatThreadContext } from "../chat-thread";
import { MessageRow } from "../rows/message-row";
import { ActionButtons } from "./action-buttons";
import { branchPrompt } from "./branch-prompt";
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

function renderInThread(store: AppStore, content: ReactNode) {
  return renderPage(
    <AppStoreContext value={store}>
      <ChatThreadContext value={THREAD}>{content}</ChatThreadContext>
    </AppStoreContext>,
  );
}

test("on the phone, a message with only a picture shows what it replies to, and a long press opens its actions", async () => {
  installFakeBackend();
  const text = '<attached-image path="/workspace/uploads/cat.png" name="cat.png" />';
  const message = fakeText("m2", { role: "user", text, replyToId: "m1" });
  const store = createAppStore();
  const bots = [fakeBot("b1", { messages: [fakeText("m1", { text: "Which animal?" }), message] })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const { unmount } = await renderInThread(store, <UserMessage message={message} />);
  expect(document.body.textContent).toContain("Which animal?");
  const picture = document.querySelector("figure");
  await act(async () => picture?.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true })));
  expect(button("Reply")).toBeDefined();
  await unmount();
});

const LONG = `${"word ".repeat(500)}\n`.repeat(2);
const commentOn = (quote: string, comment: string) => noteAttachment({ source: "the reply", quote, comment });
const shortComments = Array.from({ length: 9 }, (_, index) => commentOn("a short passage", `Comment ${index}`));

test.each([
  {
    sent: "comments on long passages",
    text: composeRequestText("Two things:", [commentOn(LONG, "Why?"), commentOn(LONG, "Be brief")]),
    words: ["Two things:", "Why?", "Be brief"],
  },
  {
    sent: "many comments on short passages",
    text: composeRequestText("", shortComments),
    words: shortComments.map(({ comment }) => comment),
    isComplete: true,
  },
  {
    sent: "a branch of a conversation",
    text: `${branchPrompt([fakeText("m0", { text: LONG })], "m0")}Be brief`,
    words: ["</earlier>", "Be brief"],
  },
])("the user's own words are visible in $sent", async ({ text, words, isComplete = false }) => {
  installFakeBackend();
  const message = fakeText("m1", { role: "user", text });
  const { unmount } = await renderInThread(createAppStore(), <UserMessage message={message} />);
  const shownText = () => {
    const bubble = document.querySelector(".bubble-user")?.cloneNode(true) as Element;
    for (const hidden of bubble.querySelectorAll("[hidden]")) hidden.remove();
    return bubble.textContent;
  };
  for (const part of words) expect(shownText()).toContain(part);
  expect(shownText()?.includes(text)).toBe(isComplete);
  expect(document.querySelector("[aria-expanded]") === null).toBe(isComplete);
  if (!isComplete) await act(async () => button("Show full message").click());
  expect(shownText()).toContain(text);
  await unmount();
});

test("a second click while a branch is being created does not create another thread", async () => {
  const { requests } = installFakeBackend();
  const store = createAppStore();
  const message = fakeText("m1");
  store.dispatch({ type: "botAdded", bot: fakeBot("b1", { messages: [message], activeLeafId: "m1" }) });
  const { unmount } = await renderInThread(
    store,
    <ActionButtons acted={{ message, text: "", isEditable: false, isLastAnswer: false }} />,
  );
  for (let click = 0; click < 2; click++) await act(async () => button("Branch from here").click());
  expect(requests.map(({ route }) => route)).toEqual(["POST /api/bots/b1/tasks"]);
  await unmount();
});

test.each([
  { activity: "idle", offered: ["Edit message", "Regenerate response"] },
  { activity: "waiting-on-you", offered: [] }, // the turn goes on after the answer
] as const)("a bot that is $activity offers $offered", async ({ activity, offered }) => {
  installFakeBackend();
  const store = createAppStore();
  const message = fakeText("m1", { role: "user" });
  const tasks = [fakeTask("b1-t1", { activity })];
  store.dispatch({ type: "botAdded", bot: fakeBot("b1", { tasks, messages: [message], activeLeafId: "m1" }) });
  const { unmount } = await renderInThread(
    store,
    <ActionButtons acted={{ message, text: "", isEditable: true, isLastAnswer: true }} />,
  );
  const labels = [...document.querySelectorAll("button")].map((element) => element.getAttribute("aria-label") ?? "");
  expect(labels.filter((label) => /^(?:Edit|Regenerate)/.test(label))).toEqual(offered);
  await unmount();
});

const pasted = (text: string) => `<pasted-text index="1">\n${text}\n</pasted-text>`;

test.each([
  { edited: "Explain\n\n  a\n  b", sent: `Explain\n\n${pasted("  a\n  b")}` },
  { edited: "Explain\n\n  a\n  c", sent: "Explain\n\n  a\n  c" },
])(
  "the editor shows pasted text without its tags, which it keeps if the text is unchanged",
  async ({ edited, sent }) => {
    const { take } = installFakeBackend();
    const message = fakeText("m1", { role: "user", text: `Sum up\n\n${pasted("  a\n  b")}` });
    const store = createAppStore();
    store.dispatch({ type: "botAdded", bot: fakeBot("b1", { messages: [message] }) });
    const { unmount } = await renderPage(
      <AppStoreContext value={store}>
        <ChatThreadContext value={THREAD}>
          <MessageRow message={message} isEdited />
        </ChatThreadContext>
      </AppStoreContext>,
    );
    expect(document.querySelector("textarea")?.value).toBe("Sum up\n\n  a\n  b");
    await act(async () => keepInput("edit m1", edited));
    await act(async () => button("Send").click());
    const edit = await take("POST /api/bots/b1/messages/m1/edit");
    expect(edit.body.text).toBe(sent);
    await act(async () => edit.respond({})); // The editor stays locked until then, also for the next case.
    await act(async () => keepInput("edit m1", undefined));
    await unmount();
  },
);
