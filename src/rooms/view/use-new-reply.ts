import { ignored } from "@shared/errors/ignored";
import type { RoomMessage, RoomMessages, RoomSummary } from "@shared/rooms/cloud-rooms";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { missedMessages } from "../client/notifications";

interface NewReplyOptions {
  readonly room: Pick<RoomSummary, "project_id" | "room_id">;
  readonly newest: RoomMessages | undefined;
  /** The loaded messages of the main conversation, which does not contain the replies in threads. */
  readonly messages: readonly RoomMessage[];
  /** The sequence number of the last message that the user had read on opening the room, if any was unread. */
  readonly readSeq: number | undefined;
  /** The number of the message whose replies are open. */
  readonly thread: number | null;
  readonly userId: string;
}

/**
 * Returns the newest reply of another person that was unread when the room was opened, or has arrived since. The result
 * lasts until the user opens the reply's thread. Opening the room marks the reply as read, so the user could otherwise
 * miss it if its thread starts outside the visible messages.
 */
export function useNewReply({ room, newest, messages, readSeq, thread, userId }: NewReplyOptions) {
  const [replies, setReplies] = useState<readonly RoomMessage[]>([]);
  const checkedSeq = useRef<number>(undefined);

  const findReplies = useEffectEvent(async ({ messages: page, last_seq }: RoomMessages) => {
    const from = checkedSeq.current ?? readSeq ?? last_seq;
    checkedSeq.current = last_seq;
    if (page.filter(({ seq }) => seq > from).length >= last_seq - from) return;
    const missed = await missedMessages({ ...room, last_seq }, from).catch(ignored("the thread shows its replies", []));
    const found = missed.filter(
      ({ seq, sender_user_id }) =>
        seq <= last_seq && sender_user_id !== userId && !page.some((message) => message.seq === seq),
    );
    if (found.length > 0) setReplies((known) => [...known, ...found]);
  });
  useEffect(() => {
    if (newest) void findReplies(newest);
  }, [newest]);

  /**
   * Messages do not say to which thread they belong, but the first message of a thread has the time of its last reply.
   */
  const threadOf = ({ created_at }: RoomMessage) => messages.find((root) => root.last_reply_at === created_at)?.seq;
  const forgetThread = useEffectEvent((seq: number) =>
    setReplies((known) => known.filter((reply) => threadOf(reply) !== seq)),
  );
  useEffect(() => (thread === null ? undefined : () => forgetThread(thread)), [thread]);

  const reply = replies.findLast((candidate) => ![undefined, thread].includes(threadOf(candidate)));
  return reply && { reply, thread: threadOf(reply) ?? null, forget: () => setReplies([]) };
}
