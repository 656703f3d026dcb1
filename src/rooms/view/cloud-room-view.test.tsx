// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { setSendKey } from "@/lib/keyboard/send-key";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { closeAllNotices, shownNotices } from "@/lib/notices/notices";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, click, focused, press, renderPage } from "@/ui/test-page";
import { cloudRooms } from "../client/store";
import { ArchivedRoomsPanel } from "../dialog/archived-rooms-panel";
import CloudRoomsDialog from "../dialog/rooms-dialog";
import CloudRoomView from "./cloud-room-view";

const ROOM = "/api/cloud-rooms/p/r";

let room: object;
let people: readonly object[];
/** The room's messages. The main conversation lacks those with `isReply`. */
let messages: readonly object[];
let lastSeq: number;
/** Error statuses by request. */
let failures: Record<string, number>;
/** Promises that delay the responses, by request. */
let held: Record<string, Promise<void>>;
let requests: string[];

beforeEach(() => {
  vi.useFakeTimers();
  room = { room_id: "r", project_id: "p", name: "dev", members: [{ kind: "person", user_id: "", label: "Ana" }] };
  people = [];
  messages = [];
  lastSeq = 0;
  failures = {};
  held = {};
  requests = [];
  vi.stubGlobal("fetch", async (url: string, { method = "GET" }: RequestInit = {}) => {
    const request = `${method} ${url}`;
    requests.push(request);
    await held[request];
    const status = failures[request];
    if (status) return Response.json({ error: "Refused" }, { status });
    const listed = messages.filter((message) => !("isReply" in message && url.includes("top=1")));
    return Response.json({ room, people, messages: listed, last_seq: lastSeq });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const renderWithStore = (element: React.ReactNode, store = createAppStore()) =>
  renderPage(<AppStoreContext value={store}>{element}</AppStoreContext>);

async function renderRoom(store = createAppStore()) {
  const page = await renderWithStore(<CloudRoomView target={{ projectId: "p", roomId: "r", thread: null }} />, store);
  await advanceTime(0);
  return page;
}
const composer = () => document.querySelector("textarea") as HTMLTextAreaElement;

/** Sends a message and leaves the room before the platform responds. Returns a function that triggers the response. */
async function sendAndLeave(text: string, store = createAppStore()) {
  const respond = delayResponse(`POST ${ROOM}/messages`);
  const page = await renderRoom(store);
  await fillField(composer(), text);
  composer().focus();
  await press("Enter");
  await page.unmount();
  return respond;
}
const advanceTime = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/** Delays the response to a request until the returned function is called. */
function delayResponse(request: string): () => Promise<void> {
  let respond = () => {};
  held[request] = new Promise((resolve) => {
    respond = resolve;
  });
  return async () => {
    respond();
    await advanceTime(0);
  };
}
function fillField(field: HTMLInputElement | HTMLTextAreaElement, text: string): Promise<void> {
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), "value")?.set?.call(field, text);
  return act(async () => void field.dispatchEvent(new Event("input", { bubbles: true })));
}
const pageText = () => document.body.textContent;

// This test must run first, because the page keeps the archived rooms once they have loaded.
test("archived rooms that could not be loaded are not reported as none", async () => {
  failures["GET /api/cloud-rooms/archived"] = 500;
  const page = await renderWithStore(<ArchivedRoomsPanel onClose={() => {}} />);
  await advanceTime(0);
  expect(pageText()).toContain("Could not load rooms. Try again.");
  expect(pageText()).not.toContain("No archived rooms");
  await page.unmount();
});

test.each([
  { isClosed: false, activeView: "room" },
  { isClosed: true, activeView: "chat" },
])("a created room opens if its dialog is still open (closed: $isClosed)", async ({ isClosed, activeView }) => {
  const store = createAppStore();
  store.dispatch({ type: "hydrate", bots: [fakeBot("p")], groups: [], sections: [], computerControl: {} });
  const request = { mode: "create" } as const;
  cloudRooms.openDialog(request);
  const respond = delayResponse("POST /api/cloud-rooms/p");
  const page = await renderWithStore(<CloudRoomsDialog request={request} />, store);
  await fillField(document.querySelector("input") as HTMLInputElement, "dev");
  await click(button("Create room"));
  if (isClosed) cloudRooms.closeDialog();
  await respond();
  expect(store.state().activeView).toBe(activeView);
  await page.unmount();
});

test("a room stays on screen while the platform fails, until it is gone, and then shows what was being typed", async () => {
  const page = await renderRoom();
  await fillField(composer(), "Half a thought");
  failures[`GET ${ROOM}`] = 500;
  await advanceTime(15_000);
  expect(pageText()).toContain("This is the start of the #dev room");
  failures[`GET ${ROOM}`] = 404;
  await advanceTime(15_000);
  expect(pageText()).toContain("This room is gone");
  expect(pageText()).toContain("Not sent: “Half a thought”");
  await page.unmount();
});

test("a message to a room that is gone does not leave the user with the platform's error", async () => {
  const page = await renderRoom();
  await fillField(composer(), "Anyone?");
  failures = { [`GET ${ROOM}`]: 404, [`POST ${ROOM}/messages`]: 404 };
  composer().focus();
  await press("Enter");
  await advanceTime(0);
  expect(pageText()).toContain("This room is gone");
  expect(pageText()).toContain("Not sent: “Anyone?”");
  await page.unmount();
});

test("a person who is removed from a room while writing still sees the text", async () => {
  const page = await renderRoom();
  await fillField(composer(), "Half a thought");
  room = { ...room, members: [{ kind: "person", user_id: "ben", label: "Ben" }] };
  await advanceTime(15_000);
  expect(pageText()).toContain("You are viewing #dev");
  expect(pageText()).toContain("Not sent: “Half a thought”");
  await page.unmount();
});

test("text that is written while an earlier message is still being sent is kept", async () => {
  const respond = await sendAndLeave("one");
  const page = await renderRoom();
  await fillField(composer(), "one and two");
  await respond();
  await page.unmount();
  const again = await renderRoom();
  expect(composer().value).toBe("one and two");
  await again.unmount();
});

test.each([
  { status: 0, left: "two" },
  { status: 500, left: "one\ntwo" },
])("what is typed while a message is being sent stays (status $status)", async ({ status, left }) => {
  const respond = delayResponse(`POST ${ROOM}/messages`);
  failures[`POST ${ROOM}/messages`] = status;
  const page = await renderRoom();
  await fillField(composer(), "one");
  button("Send message").focus();
  await click(button("Send message"));
  expect(document.activeElement).toBe(composer());
  expect([composer().value, composer().readOnly]).toEqual(["", false]);
  await fillField(composer(), "two");
  expect(composer().value).toBe("two");
  await respond();
  expect(composer().value).toBe(left);
  await fillField(composer(), "");
  await page.unmount();
});

test.each([
  { status: 0, left: "", posts: 2 },
  { status: 0, continued: "three", left: "two\nthree", posts: 1 },
  { status: 500, left: "one\ntwo\n", posts: 1 },
])("Enter during sending sends the next message once the first has arrived (status $status)", async (example) => {
  const respond = delayResponse(`POST ${ROOM}/messages`);
  failures[`POST ${ROOM}/messages`] = example.status;
  const page = await renderRoom();
  composer().focus();
  for (const text of ["one", "two"]) {
    await fillField(composer(), text);
    await press("Shift");
    await press("Enter");
  }
  expect(composer().value).toBe("two\n");
  if (example.continued) await fillField(composer(), composer().value + example.continued);
  await respond();
  await advanceTime(0);
  expect(composer().value).toBe(example.left);
  expect(requests.filter((request) => request === `POST ${ROOM}/messages`)).toHaveLength(example.posts);
  await fillField(composer(), "");
  await page.unmount();
});

test("a room's message is sent with the key that the user has chosen", async () => {
  setSendKey("mod-enter");
  onTestFinished(() => setSendKey("enter"));
  const page = await renderRoom();
  await fillField(composer(), "one");
  composer().focus();
  await press("Shift");
  await press("Enter");
  expect(composer().value).toBe("one");
  await press("Enter", { ctrlKey: true });
  await advanceTime(0);
  expect(composer().value).toBe("");
  await page.unmount();
});

test.each([
  { type: "paste", pasted: "a picture", isRefused: true },
  { type: "paste", pasted: "spreadsheet cells", text: "1\t2", isRefused: false }, // include a picture of the cells
  { type: "drop", pasted: "a file", isRefused: true },
])(
  "a room tells the user that it takes no files ($type of $pasted: $isRefused)",
  async ({ type, text = "", isRefused }) => {
    const page = await renderRoom();
    const data = { files: [new File(["1"], "a.png", { type: "image/png" })], getData: () => text };
    const event = Object.assign(new Event(type, { bubbles: true }), { clipboardData: data, dataTransfer: data });
    await act(async () => document.querySelector("textarea")?.dispatchEvent(event));
    expect(shownNotices.get().notices.map((notice) => notice.text.slice(0, 20))).toEqual(
      isRefused ? ["Rooms take text only"] : [],
    );
    closeAllNotices();
    await page.unmount();
  },
);

test("a room's notifications are shown as off in a browser that shows none, and turning them on asks it to", async () => {
  const requestPermission = vi.fn(async () => "denied");
  vi.stubGlobal("Notification", { permission: "default", requestPermission });
  const page = await renderRoom();
  await click(button("Room options"));
  const options = [...document.querySelectorAll<HTMLElement>('[role="menuitemradio"]')];
  expect(options.map((option) => option.getAttribute("aria-checked"))).toEqual(["false", "true"]);
  await click(options[0] as HTMLElement);
  expect(requestPermission).toHaveBeenCalledOnce();
  expect(shownNotices.get().notices.at(-1)?.text).toContain("This browser blocks notifications");
  closeAllNotices();

  // The phone app can't turn off push notifications for a room.
  vi.stubGlobal("Capacitor", { isNativePlatform: () => true });
  await click(button("Room options"));
  expect(document.querySelectorAll('[role="menuitem"]')).not.toHaveLength(0);
  expect(document.querySelectorAll('[role="menuitemradio"]')).toHaveLength(0);
  await page.unmount();
});

test("a message that arrives after the room was opened again leaves the message box", async () => {
  const respond = await sendAndLeave("one");
  const page = await renderRoom();
  expect(composer().value).toBe("one");
  await respond();
  expect(composer().value).toBe("");
  await page.unmount();
});

test("a message that fails after the user has left its room is reported in the next chat", async () => {
  const respond = await sendAndLeave("one");
  failures[`POST ${ROOM}/messages`] = 500;
  await respond();
  expect(shownNotices.get().notices).toMatchObject([
    { title: "#dev · Could not send the message", text: "Refused", isError: true },
  ]);
});

test("sending a message again after a failure is the same attempt, also after the room was left", async () => {
  const attempts: (string | null)[] = [];
  const answer = globalThis.fetch;
  vi.stubGlobal("fetch", (url: string, request: RequestInit = {}) => {
    if (request.method === "POST") attempts.push(new Headers(request.headers).get(ATTEMPT_HEADER));
    return answer(url, request);
  });
  failures[`POST ${ROOM}/messages`] = 502;
  for (const status of [0, 0, 502]) {
    const page = await renderRoom();
    if (!composer().value) await fillField(composer(), "one");
    composer().focus();
    await press("Shift"); // an Enter as the first key press after opening the room would be ignored
    await press("Enter");
    await advanceTime(0);
    if (attempts.length === 1) await click(button("Close"));
    failures[`POST ${ROOM}/messages`] = status;
    await page.unmount();
  }
  const [first, second, third] = attempts;
  expect(first).toBeTruthy();
  expect([second === first, third === first]).toEqual([true, false]);
});

test("instructions that were not saved are still there when the room is opened again", async () => {
  room = { ...room, mode: "group", instructions: "Be kind" };
  const openInstructions = async () => {
    const page = await renderRoom();
    await click(button("View 1 member"));
    return { page, field: () => document.querySelector("aside textarea") as HTMLTextAreaElement };
  };
  const first = await openInstructions();
  await fillField(first.field(), "Be brief");
  await first.page.unmount();
  const again = await openInstructions();
  expect(again.field().value).toBe("Be brief");
  failures[`PATCH ${ROOM}`] = 500;
  await click(button("Save"));
  await advanceTime(0);
  expect(pageText()).toContain("Refused");
  await click(button("Cancel"));
  expect(pageText()).not.toContain("Refused");
  await fillField(again.field(), "Be brief");
  const respond = delayResponse(`PATCH ${ROOM}`);
  await click(button("Save"));
  await again.page.unmount();
  await respond();
  expect(shownNotices.get().notices.at(-1)).toMatchObject({
    ...{ title: "#dev · Could not save this change. Try again.", text: "Refused" },
  });
});

test("a mention of a person or bot outside the room offers to add them", async () => {
  people = [
    { user_id: "dana-id", email: "dana@x.org", name: "Dana Smith" },
    { user_id: "ben-id", email: "ben@x.org" },
  ];
  const loadPeople = delayResponse("GET /api/cloud-rooms/p/people");
  const store = createAppStore();
  const bots = [fakeBot("milo-id", { name: "Milo Cat" }), fakeBot("old-id", { name: "Old", hidden: true })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const milo = { kind: "session", name: "Milo Cat", project_id: "milo-id" };
  const members = [
    { kind: "person", user_id: "", label: "Ana" },
    { ...milo, session_id: "deleted-seat", deleted: true }, // Its thread was deleted, so Milo can't answer.
  ];
  room = { ...room, members };
  const page = await renderRoom(store);
  await fillField(composer(), "@dana look, @Milo Cat and @old too");
  composer().focus();
  await press("Enter");
  await advanceTime(0);
  await loadPeople();
  expect(pageText()).toContain("did not reach them: Dana Smith, Milo Cat");
  const withDana = [...members, { kind: "person", user_id: "dana-id", label: "Dana Smith" }];
  room = { ...room, members: withDana };
  failures[`POST ${ROOM}/bots`] = 500;
  await click(button("Add to room"));
  await advanceTime(0);
  // Dana has joined, although the bot could not.
  await click(button("View 2 members"));
  expect(document.querySelector('aside[aria-label="Members"]')?.textContent).not.toContain("Milo Cat");
  failures = {};
  room = { ...room, members: [...withDana, { ...milo, session_id: "seat" }] };
  await click(button("Add to room"));
  await advanceTime(0);
  expect(requests).toEqual(expect.arrayContaining([`PUT ${ROOM}/people/dana-id`, `POST ${ROOM}/bots`]));
  expect(pageText()).not.toContain("did not reach them");
  expect(pageText()).toContain("Added: Milo Cat. To get an answer, mention them again.");
  await page.unmount();
});

test("Escape closes the suggestions for one mention, not for those of the next message", async () => {
  const page = await renderRoom();
  const isSuggesting = () => document.querySelector('[role="listbox"]') !== null;
  await fillField(composer(), "@a");
  composer().focus();
  await press("Escape");
  expect(isSuggesting()).toBe(false);
  await press("Enter");
  await advanceTime(0);
  await fillField(composer(), "@");
  expect(isSuggesting()).toBe(true);
  await fillField(composer(), "");
  await page.unmount();
});

test("a bot that waits in a room is named, to its owner with the way to answer", async () => {
  const seat = { kind: "session", session_id: "seat", name: "Milo" };
  const members = [{ kind: "person", user_id: "", label: "Ana" }, seat];
  room = { ...room, members, run: { speaking_session_id: "seat", speaker_is_asking: true } };
  const store = createAppStore();
  const page = await renderRoom(store);
  expect(pageText()).toContain("Milo is waiting for its owner to answer a request");
  const load = (task: Parameters<typeof fakeTask>[1]) => {
    const bots = [fakeBot("milo", { tasks: [fakeTask("seat", task)] })];
    return act(async () => store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} }));
  };
  await load({}); // The page answers this request without the user.
  expect(pageText()).not.toContain("Milo is waiting");
  await load({ activity: "waiting-on-you" });
  expect(pageText()).toContain("Milo is waiting for your answer");
  await click(button("Answer"));
  expect(store.state()).toMatchObject({ activeView: "chat", selectedId: "milo" });
  await page.unmount();
});

test("a new reply of somebody else is reported with its thread, which may be out of sight", async () => {
  const store = createAppStore();
  const start = { seq: 1, text: "Lunch?", sender_label: "Ben", sender_user_id: "ben", reply_count: 1 };
  const addReply = async (seq: number, sender: string) => {
    const reply = { seq, created_at: `at ${seq}`, sender_label: sender, sender_user_id: sender, isReply: true };
    messages = [{ ...start, last_reply_at: reply.created_at }, reply];
    lastSeq = seq;
    await advanceTime(15_000);
  };
  messages = [start];
  lastSeq = 1;
  const page = await renderRoom(store);
  await addReply(2, ""); // the user's own
  expect(pageText()).not.toContain("replied in a thread");
  await addReply(3, "Ben");
  expect(pageText()).toContain("Ben replied in a thread");
  await click(button("View thread"));
  expect(store.state().cloudRoom).toMatchObject({ roomId: "r", thread: 1 });
  await page.unmount();
});

test("a search closes the members, who would cover it in a narrow window", async () => {
  const page = await renderRoom();
  await click(button("View 1 member"));
  expect(document.querySelector('aside[aria-label="Members"]')).not.toBeNull();
  await click(button("Search in this room"));
  expect(document.querySelector('aside[aria-label="Members"]')).toBeNull();
  expect(focused()).toBe("Search in this room");
  await page.unmount();
});

test.each([
  { replies: 0, result: /No matches$/ },
  { replies: 1, result: /No matches\. Replies in threads are not searched\.$/ },
])("a search without hits does not speak for the replies in threads ($replies)", async ({ replies, result }) => {
  messages = [{ seq: 1, text: "Lunch?", sender_label: "Ben", sender_user_id: "ben", reply_count: replies }];
  const page = await renderRoom();
  await click(button("Search in this room"));
  await fillField(document.querySelector('[role="search"] input') as HTMLInputElement, "noodles");
  expect(document.querySelector('[role="search"] [role="status"]')?.textContent).toMatch(result);
  await page.unmount();
});

test.each([
  { known: ["Milo", "Milo"], current: [] },
  { known: [], current: ["Milo"] }, // a message that is still being sent
])("after a Stop, the room names the bots that did not get to answer (known: $known)", async ({ known, current }) => {
  const seats = ["Juno", "Milo"].map((name) => ({ kind: "session", session_id: name, name }));
  const members = [{ kind: "person", user_id: "", label: "Ana" }, ...seats];
  const roomWithQueue = (queued: readonly string[]) => {
    const run = { speaking_session_id: "Juno", queued_session_ids: queued };
    return { ...room, mode: "group", members, run };
  };
  room = roomWithQueue(known);
  const page = await renderRoom();
  room = roomWithQueue(current);
  await click(button("Stop"));
  await advanceTime(0);
  expect(pageText()).toContain("Stopped before Milo answered.");
  await page.unmount();
});

test("leaving an unchanged topic does not undo what somebody else has changed meanwhile", async () => {
  room = { ...room, topic: "Old topic" };
  const page = await renderRoom();
  await click(button("Old topic"));
  room = { ...room, topic: "New topic" };
  await advanceTime(15_000);
  expect(focused()).toBe("Topic");
  await act(async () => (document.activeElement as HTMLElement).blur());
  await advanceTime(0);
  expect(pageText()).toContain("New topic");
  expect(requests).not.toContain(`PATCH ${ROOM}`);
  await page.unmount();
});

test("after a conflict, only Enter replaces somebody else's topic, also when the room is opened again", async () => {
  room = { ...room, topic: "Theirs" };
  const blurField = () => act(async () => (document.activeElement as HTMLElement).blur());
  const countPatches = () => requests.filter((request) => request === `PATCH ${ROOM}`).length;
  let page = await renderRoom();
  await click(button("Theirs"));
  await fillField(document.activeElement as HTMLInputElement, "Mine");
  failures[`PATCH ${ROOM}`] = 409;
  await press("Enter");
  await advanceTime(0);
  await page.unmount();
  page = await renderRoom();
  await click(button("Theirs"));
  const field = document.activeElement as HTMLInputElement;
  expect(field.value).toBe("Mine");
  await blurField();
  expect(countPatches()).toBe(1);
  await act(async () => field.focus());
  await press("Enter");
  await advanceTime(0);
  expect(countPatches()).toBe(2);
  await page.unmount();
});

test("a member's thread can be opened only if it is the user's own, because a colleague's is private", async () => {
  const seat = { kind: "session", project_id: "p", label: "" };
  room = { ...room, members: ["own", "theirs"].map((id) => ({ ...seat, member_id: id, session_id: id })) };
  const store = createAppStore();
  const bots = [fakeBot("p", { tasks: [fakeTask("own")] })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const page = await renderRoom(store);
  await click(button("View 2 members"));
  const rows = [...document.querySelectorAll("aside li")];
  expect(rows.map((row) => Boolean(row.querySelector("button")?.textContent))).toEqual([true, false]);
  await page.unmount();
});

test("a bot's new name in a room stays in its field while the user is in another window", async () => {
  const seat = { kind: "session", member_id: "s", session_id: "s", project_id: "p", label: "Milo" };
  room = { ...room, members: [seat, { kind: "person", user_id: "", label: "Ana" }] };
  const page = await renderRoom();
  await click(button("View 2 members"));
  await click(button("Rename Milo"));
  const field = document.activeElement as HTMLInputElement;
  await fillField(field, "Milo the cook");
  await act(async () => void field.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect([focused(), field.value]).toEqual(["Name in this room", "Milo the cook"]);
  await page.unmount();
});

test("a room under code or design mode stays unread until the user can see it", async () => {
  lastSeq = 5;
  const store = createAppStore();
  store.dispatch({ type: "coverChat", on: true });
  const page = await renderRoom(store);
  expect(requests).not.toContain(`POST ${ROOM}/read`);
  expect(cloudRooms.getState().viewing).toBeNull();
  await act(async () => store.dispatch({ type: "coverChat", on: false }));
  expect(requests).toContain(`POST ${ROOM}/read`);
  await page.unmount();
});

test("a refused name stays in its field, which keeps focus", async () => {
  const page = await renderRoom();
  await click(button("Room options"));
  await click(button("Rename room"));
  const field = document.activeElement as HTMLInputElement;
  await fillField(field, "Taken");
  failures[`PATCH ${ROOM}`] = 409;
  await press("Enter");
  await advanceTime(0);
  expect(pageText()).toContain("Refused");
  expect([focused(), field.value, field.readOnly]).toEqual(["Room name", "taken", false]);
  await page.unmount();
});

test("unarchiving an open room also reloads the list of archived rooms", async () => {
  room = { ...room, archived_at: "2026-01-05T10:00:00Z" };
  const page = await renderRoom();
  await click(button("Room options"));
  await click(button("Unarchive"));
  await advanceTime(0);
  expect(requests).toEqual(expect.arrayContaining([`PATCH ${ROOM}`, "GET /api/cloud-rooms/archived"]));
  await page.unmount();
});
