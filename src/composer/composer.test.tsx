// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { fileAttachment } from "@/lib/attachments/file-attachment";
import { groupDraftId } from "@/lib/drafts/draft";
import { editDraft, readDraft, writeDraft } from "@/lib/drafts/drafts";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { Group } from "@/lib/records/group";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { type AppAction, selectedBot, useAppStore } from "@/store";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeEngine, fakeGroup, fakeTask, installFakeBackend, shownError } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, focused, press, renderPage } from "@/ui/test-page";
import { Composer } from "./composer";
import { conversationOf, type PlaceholderInputs, placeholderOf } from "./conversation";

afterEach(() => vi.unstubAllGlobals());

const ENGINE = fakeEngine(["m1"], { capabilities: { images: true } });

async function renderRoom(fields: Partial<Group>, instances: readonly EngineInstance[] = [ENGINE]) {
  const backend = installFakeBackend();
  const store = createAppStore();
  const threadId = crypto.randomUUID();
  const group = fakeGroup("g", {
    name: "Crew",
    threadId,
    memberIds: ["Ann", "Bo"],
    defaultResponder: { kind: "mentions" },
    ...fields,
  });
  store.dispatch({ type: "instances", instances });
  await renderPage(
    <AppStoreContext value={store}>
      <Composer group={group} members={[fakeBot("Ann"), fakeBot("Bo")]} />
    </AppStoreContext>,
  );
  return { ...backend, store, draftId: groupDraftId("g", threadId) };
}

const placeholder = () => document.querySelector("textarea")?.placeholder;

test.each([
  {
    when: "no bot would respond",
    text: "look",
    engines: [ENGINE],
    error: "Mention a bot with @ first. Images only go to bots that answer.",
  },
  { when: "the mentioned bot supports images", text: "look @Bo", engines: [ENGINE], error: undefined },
  {
    when: "the mentioned bot does not support images",
    text: "look @Bo",
    engines: [{ ...ENGINE, capabilities: {} }],
    error: "The selected responder does not support image attachments.",
  },
  { when: "the engines are not known yet", text: "look @Bo", engines: [], error: undefined },
])("an image in a room, when $when: the error is $error", async ({ text, engines, error }) => {
  const { take, draftId } = await renderRoom({}, engines);
  expect(placeholder()).toBe("Message Crew — @ to bring a bot in");
  const file = fileAttachment("a.png", "/workspace/uploads/a.png", 1);
  await act(async () => editDraft(draftId, { text, attachments: [{ ...file, kind: "image", mime: "image/png" }] }));
  await click(button("Send message"));
  expect(readDraft(draftId).text).toBe(error ? text : "");
  if (error) expect(shownError()).toBe(error);
  else expect((await take("POST /api/groups/g/messages")).body.text).toContain(`${text}\n\n<attached-image `);
});

test("lists the messages queued in a busy room, and returns those that a Stop dropped to the message box", async () => {
  const { take, draftId } = await renderRoom({ working: true });
  expect(placeholder()).toBe("The team is working — Enter queues your message");
  for (const text of ["one", "two"]) {
    await act(async () => editDraft(draftId, { text }));
    await click(button("Queue message"));
    const sent = await take("POST /api/groups/g/messages");
    await act(async () => sent.respond({ queued: true, queueId: text, threadId: sent.body.threadId }));
  }
  const queue = () => document.querySelector('[aria-label="2 queued messages"]')?.textContent;
  await vi.waitFor(() => expect(queue()).toBe("Waiting · The team is workingoneSteer nexttwo"));
  await click(button("Stop the running turn and send the next queued message now"));
  const stopped = await take("POST /api/groups/g/interrupt");
  expect(queue()).toContain("Steering…");

  await act(async () => editDraft(draftId, { text: "typed since" }));
  const threadId = draftId.split(":")[2];
  const picture = 'Look\n\n<attached-image path="/workspace/uploads/a.png" name="a.png" />';
  await act(async () => stopped.respond({ unsent: ["three", "four", picture].map((text) => ({ text, threadId })) }));
  await vi.waitFor(() => expect(readDraft(draftId).text).toBe("three\n\nfour\n\ntyped since"));
  expect(readDraft(draftId).outbox).toMatchObject([{ text: "Look", requestText: picture }]);
});

test.each([
  { opened: "a click", opening: new Event("pointerdown"), repeat: false, isSent: true },
  {
    opened: "another key",
    opening: new KeyboardEvent("keydown", { key: "1", ctrlKey: true }),
    repeat: false,
    isSent: true,
  },
  { opened: "Enter", opening: new KeyboardEvent("keydown", { key: "Enter" }), repeat: false, isSent: false },
  { opened: "a held Enter", opening: new KeyboardEvent("keydown", { key: "Enter" }), repeat: true, isSent: false },
])(
  "Enter right after $opened has opened the conversation sends its draft: $isSent",
  async ({ opening, repeat, isSent }) => {
    window.dispatchEvent(opening);
    const { draftId } = await renderRoom({});
    await act(async () => writeDraft(draftId, { text: "@Bo the draft" }));
    const enter = new KeyboardEvent("keydown", { key: "Enter", repeat, bubbles: true, cancelable: true });
    await act(async () => document.activeElement?.dispatchEvent(enter));
    expect(readDraft(draftId).text).toBe(isSent ? "" : "@Bo the draft");
  },
);

test("a second Enter on a button that has disappeared does not send the draft", async () => {
  // Open the conversation by mouse: after Enter, the message box would ignore the next Enter in any case.
  window.dispatchEvent(new Event("pointerdown"));
  const { draftId } = await renderRoom({});
  const attachments = [fileAttachment("a.txt", "/workspace/uploads/a.txt", 1)];
  await act(async () => writeDraft(draftId, { text: "@Bo half a", attachments }));
  await act(async () => button("Remove file").focus());
  await press("Enter");
  await act(async () => button("Remove file").click());
  await vi.waitFor(() => expect(document.activeElement?.tagName).toBe("TEXTAREA"));
  await press("Enter");
  expect(readDraft(draftId).text).toBe("@Bo half a");
  await press("Enter");
  expect(readDraft(draftId).text).toBe("");
});

test("during a dictation, no voice message starts, and what is typed is not sent without the dictated words", async () => {
  let hear = (_: { readonly partial: boolean; readonly text: string }) => {};
  let end = (_: { readonly code: number }) => {};
  vi.stubGlobal("MediaRecorder", class {});
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia: () => new Promise(() => {}) } });
  vi.stubGlobal("vyr", {
    platform: "darwin",
    speechStart: async () => {},
    speechFinish: async () => {},
    onSpeechTranscript: (listener: typeof hear) => {
      hear = listener;
    },
    onSpeechEnd: (listener: typeof end) => {
      end = listener;
    },
  });
  const { draftId } = await renderRoom({});
  await click(button("Start dictation"));
  await press("d", { ctrlKey: true, shiftKey: true });
  expect(button("Stop dictation")).toBeTruthy();
  await act(async () => document.querySelector("textarea")?.focus());
  await act(async () => editDraft(draftId, { text: "@Bo" }));
  await press("Enter"); // stops listening
  await press("Enter");
  await click(button("Send message"));
  expect(readDraft(draftId).text).toBe("@Bo");

  await act(async () => hear({ partial: false, text: "call the builder" }));
  await act(async () => end({ code: 0 }));
  expect(readDraft(draftId).text).toBe("@Bo call the builder");
  await press("Enter");
  expect(readDraft(draftId).text).toBe("");
});

test("the drop hint disappears when the files leave the window, even if the element under them was removed", async () => {
  await renderRoom({});
  const [first, second] = [document.createElement("p"), document.createElement("p")];
  document.body.append(first, second);
  const drag = async (type: string, target: Element) => {
    const event = new Event(type, { bubbles: true, cancelable: true });
    await act(async () => void target.dispatchEvent(Object.assign(event, { dataTransfer: { types: ["Files"] } })));
    return event.defaultPrevented;
  };
  const hasHint = () => document.body.textContent.includes("Drop here to attach");
  expect(await drag("dragenter", first)).toBe(true); // Otherwise, browsers ignore files that are dropped at once.
  first.remove(); // so the browser fires no dragleave on it
  await drag("dragenter", second);
  await drag("dragenter", document.body);
  await drag("dragleave", second);
  expect(hasHint()).toBe(true);
  await drag("dragleave", document.body);
  expect(hasHint()).toBe(false);
});

test("the message box gets the focus only once the chosen thread has replaced the bot's previous one", async () => {
  const { take } = installFakeBackend();
  const store = createAppStore();
  const bot = fakeBot("Bo");
  store.dispatch({ type: "hydrate", bots: [fakeBot("Ann"), bot], groups: [], sections: [], computerControl: {} });
  store.dispatch({ type: "switchTask", botId: "Bo", threadId: "Bo-t2" });
  await renderPage(
    <AppStoreContext value={store}>
      <Composer bot={bot} />
    </AppStoreContext>,
  );
  const opening = await take("POST /api/bots/Bo/tasks/Bo-t2");
  expect(focused()).toBe("");
  opening.respond({ bot: fakeBot("Bo", { threadId: "Bo-t2" }) });
  await act(() => vi.waitFor(() => expect(focused()).toBe("Message Bo")));

  // The user returns to the thread while a new one is still being created.
  await act(async () => store.dispatch({ type: "newTask", botId: "Bo" }));
  await act(async () => document.querySelector("textarea")?.blur());
  await act(async () => store.dispatch({ type: "switchTask", botId: "Bo", threadId: "Bo-t2" }));
  expect(focused()).toBe("Message Bo");
});

/** The message box of the selected bot. */
function ShownComposer() {
  const bot = useAppStore(selectedBot);
  return bot && <Composer key={bot.id} bot={bot} />;
}

const botDeleted = (botId: string): StreamFrame => ({ kind: "bot.deleted", botId });
const botChanged = (...fields: Parameters<typeof fakeBot>): StreamFrame => ({ kind: "bot", bot: fakeBot(...fields) });
const threadDeleted = botChanged("Ann", { threadId: "Ann-t2", tasks: [fakeTask("Ann-t2")] });

test.each<{ when: string; action?: AppAction; frames?: StreamFrame[]; opened: string; focus: string }>([
  { when: "the bot is removed elsewhere", frames: [botDeleted("Ann")], opened: "Bo-t1", focus: "" },
  {
    when: "the user is removed from the team",
    frames: [botDeleted("Ann"), botDeleted("Bo"), botChanged("Own"), botChanged("Other")],
    opened: "Other-t1",
    focus: "",
  },
  { when: "the thread is deleted elsewhere", frames: [threadDeleted], opened: "Ann-t2", focus: "" },
  {
    when: "a new thread can't be created", // the user goes on typing, and the text must not be lost
    action: { type: "newTask", botId: "Ann" },
    opened: "Ann-t1",
    focus: "Message Ann",
  },
  {
    when: "the user deletes the bot",
    action: { type: "deleteBot", botId: "Ann" },
    frames: [botDeleted("Ann")],
    opened: "Bo-t1",
    focus: "Message Bo",
  },
  {
    when: "the user deletes the thread",
    action: { type: "deleteTask", botId: "Ann", threadId: "Ann-t1" },
    frames: [threadDeleted],
    opened: "Ann-t2",
    focus: "Message Ann",
  },
])("if $when, the message box that takes its place gets the focus: $focus", async (row) => {
  localStorage.clear(); // it has the conversation that was last open
  const { source, take } = installFakeBackend();
  const store = createAppStore();
  onTestFinished(store.start());
  source().emit({ kind: "hello", resumed: false }, "0");
  (await take("GET /api/bots?")).respond({ bots: [fakeBot("Ann"), fakeBot("Bo")] });
  await vi.waitFor(() => expect(store.state().hydrated).toBe(true));
  await renderPage(
    <AppStoreContext value={store}>
      <ShownComposer />
    </AppStoreContext>,
  );
  expect(focused()).toBe("Message Ann");
  await act(async () => {
    if (row.action) store.dispatch(row.action);
    if (!row.frames) (await take("POST /api/bots/Ann/tasks")).respond({ error: "Offline" }, 502);
    for (const frame of row.frames ?? []) {
      source().emit(frame);
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    await vi.waitFor(() => expect(selectedBot(store.state())?.threadId).toBe(row.opened));
  });
  expect(focused()).toBe(row.focus);
  const [first] = store.state().bots;
  await act(async () => store.dispatch({ type: "select", id: first?.id ?? "" }));
  expect(focused()).toBe(`Message ${first?.name}`);
});

test("a bot's thread that belongs to a room says that others can ask about what is written there", () => {
  const inputs: PlaceholderInputs = {
    isUploading: false,
    needsFolder: false,
    hasQueue: false,
    channelMode: "chat",
    dictation: "idle",
    isShort: false,
  };
  const placeholderIn = (threadId: string, busy = false) => {
    const bot = fakeBot("Ann", { threadId, busy, tasks: [fakeTask("own"), fakeTask("room", { isForRoom: true })] });
    return placeholderOf(conversationOf({ kind: "bot", bot }, [ENGINE]), inputs);
  };
  expect(placeholderIn("own")).toBe("Message Ann");
  for (const busy of [false, true])
    expect(placeholderIn("room", busy)).toBe("Message Ann — others in the room can ask about it");
});
