import { findMentionTarget, findRoomTokens, isEveryoneToken, type Mentioned } from "@shared/rooms/mention-tokens";

/** Someone whom a room's messages can mention. */
export interface MentionTarget extends Mentioned {
  /** The name that a mention shows. */
  readonly label: string;
  /** A bot's seat in the room. */
  readonly member?: boolean;
  /** The user. */
  readonly self?: boolean;
}

export interface RoomMention {
  /** As typed, without "@". */
  readonly token: string;
  /** With "@". */
  readonly label: string;
  /** The user is mentioned, also as one of everyone. */
  readonly self: boolean;
}

/** The scheme of a mention in the markdown source. The index of the mention follows it. */
export const MENTION_LINK_PREFIX = "orvane-mention:";

/** Turns the mentions in a text into markdown links. Tokens that mention nobody stay text. */
export function linkMentions(
  text: string,
  targets: readonly MentionTarget[],
): { readonly source: string; readonly mentions: readonly RoomMention[] } {
  const mentions: RoomMention[] = [];
  let source = "";
  let end = 0;
  for (const { kind, start, end: tokenEnd, text: token } of findRoomTokens(text)) {
    const mention = kind === "mention" ? resolveMention(token, targets) : undefined;
    if (!mention) continue;
    // After "!", a link would become an image.
    source += text.slice(end, start).replace(/(?<!\\)((?:\\\\)*)!$/, "$1\\!");
    source += `[${mention.label.replace(/[\\`*_[\]<&~$]/g, "\\$&")}](${MENTION_LINK_PREFIX}${mentions.length})`;
    mentions.push(mention);
    end = tokenEnd;
  }
  return { source: source + text.slice(end), mentions };
}

function resolveMention(token: string, targets: readonly MentionTarget[]): RoomMention | undefined {
  if (isEveryoneToken(token)) return { token, label: `@${token.toLowerCase()}`, self: true };
  const target = findMentionTarget(token, targets);
  return target && { token, label: `@${target.label}`, self: target.self === true };
}
