// @vitest-environment happy-dom
import { roomMessagesSchema } from "@shared/rooms/cloud-rooms";
import { act, useRef } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { renderPage } from "@/ui/test-page";
import { usePolledRoomResource } from "../client/polled-resource";
import type { RoomParticipants } from "../people/room-participants";
import { linkMentions, type MentionTarget } from "../room-text/link-mentions";
import { RoomMessageList } from "./message-list";

/** The texts whose rows rendered, in render order. */
const { rendered } = vi.hoisted(() => ({ rendered: [] as string[] }));
vi.mock("../room-text/room-markdown", () => ({
  RoomMarkdown({ text, targets }: { readonly text: string; readonly targets: readonly MentionTarget[] }) {
    rendered.push(text);
    return text.startsWith("http") ? <a href={text}>{text}</a> : linkMentions(text, targets).source;
  },
}));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const POLL_MS = 3000;
const openThread = () => {};
const participants: RoomParticipants = {
  ...{ userId: "me", members: [], people: [], threads: [], bots: [], targets: [] },
  botOf: () => undefined,
  loadingPeople: { loaded: { status: "loading" }, reload: async () => {} },
};

function Room() {
  const { loaded } = usePolledRoomResource("/b/r/messages", roomMessagesSchema, POLL_MS);
  const atBottomRef = useRef(true);
  const messages = loaded.value?.messages ?? [];
  const list = { messages, participants, atBottomRef, above: null, isBubbles: false, onOpenThread: openThread };
  return <RoomMessageList {...list} />;
}

test("a poll renders only the rows of new and changed messages", async () => {
  vi.useFakeTimers();
  const answer = {
    messages: Array.from({ length: 200 }, (_, index) => ({
      ...{ seq: index + 1, text: `Message ${index + 1}`, created_at: "2026-01-05T10:00:00Z", sender_label: "Ana" },
      ...{ message_id: `${index + 1}`, sender_kind: "member", reply_count: 0 },
    })),
    last_seq: 200,
  };
  vi.stubGlobal("fetch", async () => Response.json(answer));
  const page = await renderPage(<Room />);
  const waitForPoll = () => act(() => vi.advanceTimersByTimeAsync(POLL_MS));
  await waitForPoll();
  expect(new Set(rendered).size).toBe(200);

  rendered.length = 0;
  await waitForPoll();
  await waitForPoll();
  expect(rendered).toEqual([]);

  const [first, ...others] = answer.messages;
  answer.messages = [{ ...first, reply_count: 1 }, ...others, { ...first, seq: 201, text: "News" }] as never;
  await waitForPoll();
  expect(rendered).toEqual(["Message 1", "News"]);
  await page.unmount();
});

test("a list at its end stays there when its view shrinks or grows, and stops following once the user scrolls up", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ messages: [], last_seq: 0 }));
  const page = await renderPage(<Room />);
  const view = document.querySelector<HTMLElement>(".overflow-y-auto") ?? expect.fail();
  const scrollTo = async (scrollTop: number, clientHeight: number, scrollHeight = 1000) => {
    for (const [name, value] of Object.entries({ scrollHeight, scrollTop, clientHeight })) {
      Object.defineProperty(view, name, { configurable: true, value });
    }
    await act(async () => view.dispatchEvent(new Event("scroll")));
    return document.body.textContent?.includes("Jump to latest");
  };
  expect([await scrollTo(500, 500), await scrollTo(500, 350)]).toEqual([false, false]);
  // The view grows and a long message arrives before the scroll event.
  expect([await scrollTo(650, 350), await scrollTo(600, 400, 1400)]).toEqual([false, false]);
  expect(await scrollTo(500, 400, 1400)).toBe(true);
  await page.unmount();
});

test("a mention of a bot that has left the room still shows its name", async () => {
  const message = { created_at: "2026-01-05T10:00:00Z", reply_count: 0 };
  const mention = {
    ...message,
    seq: 1,
    message_id: "1",
    text: "@1686dca3 hi",
    sender_kind: "member",
    sender_label: "Ana",
  };
  const milo = { sender_kind: "session", sender_session_id: "1686dca3-098d", sender_label: '1686dca3 "Milo"' };
  const messages = [mention, { ...message, ...milo, seq: 2, message_id: "2", text: "Hello" }];
  vi.stubGlobal("fetch", async () => Response.json({ messages, last_seq: 2 }));
  const page = await renderPage(<Room />);
  await expect.poll(() => document.body.textContent).toContain("[@Milo]");
  await page.unmount();
});

test("a colleague who can't open a bot's page learns how to get a link", async () => {
  const reply = { sender_kind: "session", sender_session_id: "theirs", sender_label: "Milo", reply_count: 0 };
  const message = { ...reply, seq: 1, message_id: "1", text: "http://localhost:3000", created_at: "2026-01-05" };
  vi.stubGlobal("fetch", async (url: string) =>
    url.includes("preview-url")
      ? Response.json({ error: "There is no such session" }, { status: 404 })
      : Response.json({ messages: [message], last_seq: 1 }),
  );
  const milo = { id: "b", name: "Milo", color: "teal", mascotBody: "star", mascotProp: null, avatarUrl: null };
  vi.spyOn(participants, "botOf").mockReturnValue(milo);
  const page = await renderPage(<Room />);
  await expect.poll(() => document.querySelector("a")).toBeTruthy();
  document.querySelector("a")?.click();
  await expect.poll(() => JSON.stringify(shownNotices.get())).toContain("“Share the site”");
  await page.unmount();
});

test("the age of the last reply counts from now, also for a reply that arrives later", async () => {
  vi.useFakeTimers({ now: Date.parse("2026-01-05T12:00:00Z") });
  const message = { seq: 1, message_id: "1", text: "Tea?", created_at: "2026-01-05T10:00:00Z", reply_count: 0 };
  const answer: { messages: object[]; last_seq: number } = { messages: [message], last_seq: 1 };
  vi.stubGlobal("fetch", async () => Response.json(answer));
  const page = await renderPage(<Room />);
  await act(() => vi.advanceTimersByTimeAsync(60 * 60_000));
  answer.messages = [{ ...message, reply_count: 1, last_reply_at: new Date().toISOString() }];
  await act(() => vi.advanceTimersByTimeAsync(POLL_MS));
  expect(document.body.textContent).toContain("Last reply now");
  await act(() => vi.advanceTimersByTimeAsync(5 * 60_000));
  expect(document.body.textContent).toContain("Last reply 5 minutes ago");
  await page.unmount();
});
