// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { fakeText } from "@/store/fake-records";
import { renderPage } from "@/ui/test-page";
import { readLastSeen, saveLastSeen } from "./last-seen";
import { useNewMessagesDivider } from "./use-new-messages-divider";

const talk = [fakeText("seen", { at: 1 }), fakeText("unseen", { at: 2 })];

interface ThreadProps {
  readonly transcript?: readonly ChatMessage[];
  readonly length?: number;
  readonly busy?: boolean;
  readonly isCovered?: boolean;
  readonly isFollowing?: boolean;
  /** Null while the routines are loading. */
  readonly prompts?: readonly string[] | null;
}

function Thread(props: ThreadProps) {
  const { transcript = talk, length = 9, busy = false, isCovered = false, isFollowing = true, prompts = [] } = props;
  const thread = { threadId: "t", busy, isCovered, routinePrompts: prompts ?? undefined };
  const { id, isFading } = useNewMessagesDivider(thread, transcript.slice(0, length), isFollowing);
  return isFading ? `${id}, fading` : id;
}

let page: Awaited<ReturnType<typeof renderPage>>;
const divider = () => document.body.textContent;
const advanceTime = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  saveLastSeen("t", { id: "seen", at: 1 });
});
afterEach(async () => {
  await page.unmount();
  vi.useRealTimers();
});

test("the divider stays until the user scrolls away and back to the bottom, then fades", async () => {
  page = await renderPage(<Thread />);
  expect(readLastSeen("t")?.id).toBe("unseen");
  await page.rerender(<Thread isFollowing={false} />);
  await advanceTime(5000);
  expect(divider()).toBe("unseen");

  await page.rerender(<Thread />);
  await advanceTime(1300);
  expect(divider()).toBe("unseen, fading");
  await advanceTime(500);
  expect(divider()).toBe("");
});

test.each([
  { what: "a history that comes soon", length: 0, busy: false, after: 14_000, before: "unseen" },
  { what: "a history that comes too late", length: 0, busy: false, after: 16_000, before: "" },
  { what: "more of a reply that is being watched", length: 1, busy: true, after: 1000, before: "" },
])("for $what, the divider is before $before", async ({ length, busy, after, before }) => {
  page = await renderPage(<Thread length={length} busy={busy} />);
  await advanceTime(after);
  await page.rerender(<Thread busy={busy} />);
  expect(divider()).toBe(before);
});

test("messages that arrive while another screen covers the thread are new when the user comes back", async () => {
  const transcript = [...talk, fakeText("later", { at: 3 })];
  page = await renderPage(<Thread length={2} />);
  await page.rerender(<Thread length={2} isCovered />);
  await advanceTime(20_000);
  await page.rerender(<Thread transcript={transcript} isCovered />);
  expect(readLastSeen("t")?.id).toBe("unseen");
  await page.rerender(<Thread transcript={transcript} />);
  expect(divider()).toBe("later");
  expect(readLastSeen("t")?.id).toBe("later");
});

test("a reply counts as seen although a note above it was added later than the turn began", async () => {
  const transcript = [...talk, fakeText("note", { at: 9 }), fakeText("reply", { at: 2 })];
  page = await renderPage(<Thread transcript={transcript} length={3} />);
  await page.rerender(<Thread transcript={transcript} />);
  expect(readLastSeen("t")?.id).toBe("reply");
});

test("all routine runs since the last visit are new, although their prompts look like the user's messages", async () => {
  const prompt = (id: string, at: number) => fakeText(id, { role: "user", text: "Daily news", at });
  const runs = [prompt("saturday", 2), fakeText("news", { at: 3 }), prompt("sunday", 4), fakeText("more", { at: 5 })];
  const transcript = [fakeText("seen", { at: 1 }), ...runs];
  page = await renderPage(<Thread transcript={transcript} prompts={null} />);
  expect(divider()).toBe("more");
  await page.rerender(<Thread transcript={transcript} prompts={["Daily news"]} />);
  expect(divider()).toBe("saturday");
});
