import { UNSPACED_SCRIPTS } from "../values/unspaced-scripts";
import { blankQuotations } from "./code-regions";

/** A bot that a message can mention by name. */
export interface Mentionable {
  readonly name: string;
  readonly hidden?: boolean;
}

/** The position of a mention, from the "@" to the end of the name. `peer` is undefined for "@everyone". */
export interface MentionRange<Peer extends Mentionable> {
  readonly start: number;
  readonly end: number;
  readonly peer?: Peer;
}

const EVERYONE = "everyone";

/**
 * A character that continues a name or an email address. In some scripts, such as Japanese and Korean, the next word
 * may follow a name without a space: "@Annさん" mentions Ann.
 */
const WORD_CHARACTER = new RegExp(String.raw`(?![${UNSPACED_SCRIPTS}\p{Script=Hangul}])[\p{L}\p{N}\p{M}_]`, "u");
const BEFORE_MENTION = new RegExp(String.raw`(?:^|[\s${UNSPACED_SCRIPTS}])$`, "u");

/**
 * Whether a mention in a user's text can begin after this text. In scripts without spaces it may follow any character:
 * "了解。@Ann".
 */
export function canMentionAfter(text: string): boolean {
  return BEFORE_MENTION.test(text.slice(-2));
}

/** Replaces the full-width "＠", because Japanese input methods type it instead of "@". Text positions stay valid. */
export function withAsciiAt(text: string): string {
  return text.replaceAll("＠", "@");
}

/** Finds the @mentions in a user's text. The longest matching name wins ("Anna" over "Ann"). */
export function findMentions<Peer extends Mentionable>(
  typed: string,
  peers: readonly Peer[],
  allowsEveryone = false,
): MentionRange<Peer>[] {
  const text = withAsciiAt(typed);
  if (!text.includes("@")) return [];
  const candidates = sortByNameLength(peers);
  const ranges: MentionRange<Peer>[] = [];
  for (let at = text.indexOf("@"); at >= 0; at = text.indexOf("@", Math.max(at + 1, ranges.at(-1)?.end ?? 0))) {
    if (!canMentionAfter(text.slice(Math.max(0, at - 2), at))) continue;
    const start = at + 1;
    if (allowsEveryone && hasNameAt(text, start, EVERYONE)) {
      ranges.push({ start: at, end: start + EVERYONE.length });
      continue;
    }
    const peer = findPeerAt(text, start, candidates);
    if (peer) ranges.push({ start: at, end: start + peer.name.length, peer });
  }
  return ranges;
}

/**
 * Returns the peers that a bot's reply mentions, in order of mention. In contrast to a user's text, a mention may
 * follow punctuation, because bots write "(@Ann)" and "**@Ann**". Mentions in quotations do not count.
 */
export function mentionedInReply<Peer extends Mentionable>(text: string, peers: readonly Peer[]): readonly Peer[] {
  const reply = text.includes("@") ? blankQuotations(text) : "";
  const candidates = sortByNameLength(peers).map((peer) => ({ name: peer.name.trim(), peer }));
  const mentioned = new Set<Peer>();
  for (let at = reply.indexOf("@"); at >= 0; at = reply.indexOf("@", at + 1)) {
    const before = [...reply.slice(Math.max(0, at - 2), at)].at(-1) ?? "";
    if (WORD_CHARACTER.test(before)) continue; // The "@" is part of an email address.
    const found = findPeerAt(reply, at + 1, candidates);
    if (found) mentioned.add(found.peer);
  }
  return [...mentioned];
}

/** Sorts the names by length, longest first, so that "Anna" is found before "Ann". */
function sortByNameLength<Peer extends Mentionable>(peers: readonly Peer[]): readonly Peer[] {
  return peers
    .filter(({ hidden, name }) => !hidden && name.trim() !== "")
    .toSorted((one, other) => other.name.length - one.name.length);
}

/** Compares names without case and accents, because not every keyboard has them: "@joao" mentions João. */
const NAMES = new Intl.Collator("en", { sensitivity: "base" });

/** Returns the peer with the longest name at this position. Among equally long ones, the exact spelling wins. */
function findPeerAt<Peer extends Mentionable>(text: string, start: number, candidates: readonly Peer[]) {
  const named = candidates.filter(({ name }) => hasNameAt(text, start, name));
  const isExact = ({ name }: Peer) => text.slice(start, start + name.length).toLowerCase() === name.toLowerCase();
  return named.find((peer) => peer.name.length === named[0]?.name.length && isExact(peer)) ?? named[0];
}

function hasNameAt(text: string, start: number, name: string): boolean {
  const end = start + name.length;
  const [after = ""] = text.slice(end, end + 2);
  return NAMES.compare(text.slice(start, end), name) === 0 && !WORD_CHARACTER.test(after);
}
