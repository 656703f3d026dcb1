import { maskCodeRegions } from "./code-regions";
import { findMentions } from "./mentions";

/**
 * Mentions in cloud rooms. After the "@" follows the start of an id, a name as a slug, an email address or "everyone".
 */

/** A link or a mention in a room's text. */
export interface RoomToken {
  readonly kind: "link" | "mention";
  /** The position of the first character, which is the "@" of a mention. */
  readonly start: number;
  readonly end: number;
  /** The link's URL, or the mention as typed, without its "@". */
  readonly text: string;
}

/** A person or bot that a message can mention. */
export interface Mentioned {
  /** The ids of the person's account or of the bot's sessions. */
  readonly ids: readonly string[];
  readonly names: readonly string[];
  /** Short names, which count only if no other person or bot has the same one. */
  readonly nicknames?: readonly string[];
}

/** The minimum number of characters of an id that identify it in a mention. */
export const MENTION_ID_MIN = 8;

// Links come first, so that an "@" inside a URL is not read as a mention.
const TOKENS =
  /(?<link>https?:\/\/[^\s<>"'`\]]*[^\s<>"'`\].,;:!?)])|(?<![a-z0-9_@])@(?<mention>[a-z0-9][a-z0-9._+-]{1,63}(?:@[a-z0-9.-]*[a-z0-9])?)/gi;

const EVERYONE = ["all", "here", "everyone"];

/** Finds the links and mentions outside code. */
export function findRoomTokens(text: string): readonly RoomToken[] {
  const tokens: RoomToken[] = [];
  let mask: readonly boolean[] | undefined;
  for (const { index: start, groups } of text.matchAll(TOKENS)) {
    mask ??= maskCodeRegions(text);
    if (mask[start]) continue;
    const { link, mention = "" } = groups ?? {};
    if (link) tokens.push({ kind: "link", start, end: start + link.length, text: link });
    else {
      const typed = mention.replace(/(?<![._+-])[._+-]+$/, "");
      tokens.push({ kind: "mention", start, end: start + 1 + typed.length, text: typed });
    }
  }
  return tokens;
}

export function isEveryoneToken(token: string): boolean {
  return EVERYONE.includes(token.toLowerCase());
}

/** Converts a name to the form in which it is mentioned. */
export function mentionSlug(name: string): string {
  return name
    .toLowerCase()
    .trim()
    .replace(/[^a-z0-9._@+-]+/g, "-");
}

/** Returns how a name is mentioned, without "@". Undefined if no mention can contain it, as with "Élodie" or "Мило". */
export function mentionTokenOf(name: string): string | undefined {
  const slug = mentionSlug(name);
  return /^[a-z0-9][a-z0-9._+-]{0,62}[a-z0-9]$/.test(slug) ? slug : undefined;
}

/**
 * Replaces full names after an "@", such as "@Release Manager" or "@Élodie", by mentions. Names that no mention can
 * contain are replaced by the start of the id, if there is one.
 */
export function mentionFullNames(text: string, peers: readonly { readonly name: string; readonly id?: string }[]) {
  const tokenEnds = new Map(findRoomTokens(text).map(({ start, end }) => [start, end]));
  const mask = maskCodeRegions(text);
  let replaced = "";
  let end = 0;
  for (const { start, end: nameEnd, peer } of findMentions(text, peers)) {
    const isMention = (tokenEnds.get(start) ?? 0) >= nameEnd;
    const mention = peer && (mentionTokenOf(peer.name) ?? peer.id?.slice(0, MENTION_ID_MIN));
    if (!mention || isMention || mask[start]) continue;
    replaced += `${text.slice(end, start)}@${mention}`;
    end = nameEnd;
  }
  return replaced + text.slice(end);
}

/** Finds the person or bot that a mention refers to: first by id, then by name. */
export function findMentionTarget<Target extends Mentioned>(
  mention: string,
  targets: readonly Target[],
): Target | undefined {
  const token = mention.toLowerCase();
  const startsWithToken = (id: string) => id.toLowerCase().startsWith(token);
  const byId = token.length >= MENTION_ID_MIN ? targets.find(({ ids }) => ids.some(startsWithToken)) : undefined;
  return (
    byId ??
    targets.find(({ names }) => names.some((name) => nameMatchesMention(name, token))) ??
    targets.find(({ nicknames = [] }) => nicknames.some((name) => nameMatchesMention(name, token)))
  );
}

/** Returns a person's short names: their first name, and the part of their email address before the "@". */
export function nicknamesOf(name = "", email = ""): readonly string[] {
  return [name, email].flatMap((text) => /^[^\s@]+/.exec(text.trim()) ?? []);
}

/**
 * Whether a mention matches a name. Punctuation at the ends of the name is ignored, because a mention never includes
 * it.
 */
function nameMatchesMention(name: string, token: string): boolean {
  return mentionSlug(name).replace(/^[._+-]+|(?<![._+-])[._+-]+$/g, "") === token;
}
