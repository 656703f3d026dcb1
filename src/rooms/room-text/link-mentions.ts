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

/** The URL scheme of mentions in the markdown source. It is followed by the mention's index, or by `NOBODY`. */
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
    // Also link an address such as "@ann@example.com" that mentions nobody: markdown would link only the part after the
    // first "@".
    const isAddress = kind === "mention" && token.includes("@");
    if (!mention && !isAddress) continue;
    // Escape a "!" before the link, because markdown would render an image.
    source += text.slice(end, start).replace(/(?<!\\)((?:\\\\)*)!$/, "$1\\!");
    const label = mention?.label ?? `@${token}`;
    const target = mention ? mentions.length : NOBODY;
    source += `[${label.replace(/[\\`*_[\]<&~$]/g, "\\$&")}](${MENTION_LINK_PREFIX}${target})`;
    if (mention) mentions.push(mention);
    end = tokenEnd;
  }
  return { source: source + text.slice(end), mentions };
}

/** Replaces the ids and addresses of mentions by the names that the message list shows. */
export function withMentionNames(text: string, targets: readonly MentionTarget[]): string {
  let shown = "";
  let end = 0;
  for (const { kind, start, end: tokenEnd, text: token } of text.includes("@") ? findRoomTokens(text) : []) {
    const mention = kind === "mention" && resolveMention(token, targets);
    if (!mention) continue;
    shown += text.slice(end, start) + mention.label;
    end = tokenEnd;
  }
  return shown + text.slice(end);
}

function resolveMention(token: string, targets: readonly MentionTarget[]): RoomMention | undefined {
  if (isEveryoneToken(token)) return { token, label: `@${token.toLowerCase()}`, self: true };
  const target = findMentionTarget(token, targets);
  return target && { token, label: `@${target.label}`, self: target.self === true };
}
