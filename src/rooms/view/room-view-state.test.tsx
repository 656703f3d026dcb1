// @vitest-environment happy-dom
import { cloudRoomMemberSchema, roomMessageSchema } from "@shared/rooms/cloud-rooms";
import { act } from "react";
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { roomMemberName, withBotNames } from "../people/member-name";
import { useRoomSearch } from "./use-room-search";
import { useUnreadOnOpening } from "./use-unread-on-opening";

const messages = [1, 2, 3, 4].map((seq) => roomMessageSchema.parse({ seq, text: `Plan ${seq} @7cb95ed2` }));
const milo = { ids: ["7cb95ed2-1"], names: [], label: "Milo" };

let search: ReturnType<typeof useRoomSearch> | undefined;
function Search({ from }: { readonly from: number }) {
  search = useRoomSearch(messages.slice(from), [milo]);
  return null;
}

let newFrom: number | undefined;
function Room({
  unread,
  isLoaded,
  own,
  replies = 0,
  pageFrom = 1,
}: {
  readonly unread: number;
  readonly isLoaded: boolean;
  readonly own?: number;
  /** The number of messages in threads that follow the room's last message. */
  readonly replies?: number;
  /** The number of the oldest message in the newest page. */
  readonly pageFrom?: number;
}) {
  const page = messages
    .slice(pageFrom - 1)
    .map((message) => ({ ...message, sender_user_id: message.seq === own ? "me" : "other" }));
  newFrom = useUnreadOnOpening(isLoaded ? page : undefined, { unread, last_seq: 4 + replies }, "me").newFromSeq;
  return null;
}

test("the chosen search hit stays the same message when older ones load", async () => {
  const page = await renderPage(<Search from={1} />);
  await act(async () => search?.bar.onQuery("plan"));
  expect(search?.shown?.current).toBe(4);
  await act(async () => search?.bar.onStep(-1));
  await page.rerender(<Search from={0} />);
  expect(search).toMatchObject({ shown: { current: 3 }, bar: { index: 2, count: 4 } });
  await act(async () => search?.bar.onQuery("2 @milo")); // a mention is found by the name that it shows
  expect(search).toMatchObject({ shown: { current: 2 }, bar: { count: 1 } });
  await page.unmount();
});

test("the first unread message is known although the room counts as read before its messages load", async () => {
  const page = await renderPage(<Room unread={3} isLoaded={false} />);
  await page.rerender(<Room unread={0} isLoaded={false} />);
  await page.rerender(<Room unread={0} isLoaded />);
  expect(newFrom).toBe(2);
  await page.unmount();
  // The user's own last message and everything before it count as read, even if replies raise the unread count.
  const answered = await renderPage(<Room unread={3} isLoaded own={3} />);
  expect(newFrom).toBe(4);
  await answered.unmount();
  // New replies in threads do not make messages of the room new that the user has read.
  const replied = await renderPage(<Room unread={2} replies={1} isLoaded />);
  expect(newFrom).toBe(4);
  await replied.unmount();
  // The first unread message may be older than the newest page, here messages 3 and 4.
  const away = await renderPage(<Room unread={3} isLoaded pageFrom={3} />);
  expect(newFrom).toBe(2);
  await away.unmount();
});

test("a bot's seat has the bot's name, also if the platform does not send it", () => {
  const seat = { kind: "session", session_id: "s", project_id: "milo", label: 'ab12 "Room #dev"' };
  const members = [seat, { ...seat, bot_name: "Juno" }, { ...seat, project_id: "other" }];
  const named = withBotNames(
    members.map((member) => cloudRoomMemberSchema.parse(member)),
    [{ id: "milo", name: "Milo" }],
  );
  expect(named.map(roomMemberName)).toEqual(["Milo", "Juno", "Room #dev"]);
});
