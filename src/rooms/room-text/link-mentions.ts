import { findMentionTarget, findRoomTokens, isEveryoneToken, type Mentioned } from "@shared/rooms/mention-tokens";

/** Someone whom a room's messages can mention. */
export interface MentionTarget extends Mentioned {
  /** The name that a mention shows. */
  readonly label: string;
  /** Whether the target is a bot's seat in the room. */
  readonly member?: boolean;
  /** Whether the target is the user. */
  readonly self?: boolean;
}

export interface RoomMention {
  /** The mention as typed, without "@". */
  readonly token: string;
  /** The displayed name, with "@". */
  readonly label: string;
  /** Whether the mention includes the user, as "@everyone" does. */
  readonly self: boolean;
}

/** The scheme of a mention in the markdown source. The index of the mention follows it, or `NOBODY`. */
export const MENTION_LINK_PREFIX = "orvane-mention:";
const NOBODY = "nobody";

/** Turns the mentions in a text into markdown links. Tokens that mention nobody are shown as typed. */
export function linkMentions(
  text: string,
  targets: readonly MentionTarget[],
): { readonly source: string; readonly mentions: readonly RoomMention[] } {
  const mentions: RoomMention[] = [];
  let source = "";
  let end = 0;
  for (const { kind, start, end: tokenEnd, text: token } of findRoomTokens(text)) {
    const mention = kind === "mention" ? resolveMention(token, targets) : undefined;
    // Markdown would link an address, and leave out the "@" before it. Within a link it does not.
    const isAddress = kind === "mention" && token.includes("@");
    if (!mention && !isAddress) continue;
    // After "!", a link would become an image.
    source += text.slice(end, start).replace(/(?<!\\)((?:\\\\)*)!$/, "$1\\!");
    const label = mention?.label ?? `@${token}`;
    const target = mention ? mentions.length : NOBODY;
    source += `[${label.replace(/[\\`*_[\]<&~$]/g, "\\$&")}](${MENTION_LINK_PREFIX}${target})`;
    if (mention) mentions.push(mention);
    end = tokenEnd;
  }
  return { source: source + text.slice(end), mentions };
}

function resolveMention(token: string, targets: readonly MentionTarget[]): RoomMention | undefined {
  if (isEveryoneToken(token)) return { token, label: `@${token.toLowerCase()}`, self: true };
  const target = findMentionTarget(token, targets);
  return target && { token, label: `@${target.label}`, self: target.self === true };
}
