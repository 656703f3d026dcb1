import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { findMentionTarget, findRoomTokens, isEveryoneToken } from "@shared/rooms/mention-tokens";

export interface RoomUser {
  readonly userId: string;
  readonly email: string;
  /** The names by which the user is known in rooms. */
  readonly names: readonly string[];
}

/** The messages after `fromSeq` in which somebody else mentions the user. */
export function mentionsOfMe(messages: readonly RoomMessage[], me: RoomUser, fromSeq: number): readonly RoomMessage[] {
  const target = { ids: [me.userId], names: [me.email, ...me.names] };
  return messages.filter(({ seq, sender_kind, sender_user_id, text }) => {
    if (seq <= fromSeq || (sender_kind === "member" && sender_user_id === me.userId)) return false;
    return findRoomTokens(text).some(
      (token) =>
        token.kind === "mention" &&
        (isEveryoneToken(token.text) || findMentionTarget(token.text, [target]) !== undefined),
    );
  });
}
