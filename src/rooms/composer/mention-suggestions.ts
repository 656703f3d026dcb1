import { MENTION_ID_MIN } from "@shared/rooms/mention-tokens";
import { withAsciiAt } from "@shared/rooms/mentions";
import { sessionDisplayName } from "@shared/rooms/session-label";
import { translate } from "@/lib/language/translate";
import { foldText } from "@/lib/text/fold-text";
import { personName, roomMemberName } from "../people/member-name";
import type { Mentionables } from "../people/mention-targets";

export interface MentionSuggestion {
  readonly key: string;
  /** The text that the composer inserts. */
  readonly insert: string;
  readonly title: string;
  readonly detail?: string;
  readonly kind: "session" | "person" | "everyone";
  /** The id of the bot that owns the suggested session. Undefined for people. */
  readonly projectId?: string;
}

export interface SuggestionGroup {
  readonly key: "members" | "agents" | "people";
  readonly items: readonly MentionSuggestion[];
}

/** A mention that is being typed. */
export interface MentionQuery {
  readonly query: string;
  /** The position of the "@". */
  readonly start: number;
}

const MENTION_GROUP_LIMIT = 6;

export function roomMentionQueryAt(text: string, caret: number): MentionQuery | undefined {
  const typed = /(?<![\w@])@([\p{L}\p{M}\p{N}_.+-]{0,64})$/u.exec(withAsciiAt(text.slice(0, caret)));
  return typed ? { query: typed[1] ?? "", start: typed.index } : undefined;
}

interface Room extends Mentionables {
  readonly roomName: string;
  /** The id of the bot that the room belongs to. */
  readonly projectId: string;
  readonly botName: string | undefined;
}

/** Suggests people and sessions to mention. Each appears only once, and the user never. */
export function buildMentionSuggestions(query: string, room: Room): readonly SuggestionGroup[] {
  const { userId, members, threads, people, roomName, projectId, botName } = room;
  const wanted = foldText(query);
  const known = new Set([userId]);
  const emailOf = (id: string) => people.find(({ user_id }) => user_id === id)?.email;

  /** Returns the suggestion if it matches the query and its id was not suggested before. */
  function suggestOnce(
    id: string,
    searched: string,
    suggestion: Omit<MentionSuggestion, "key" | "insert">,
    email?: string,
  ) {
    if (!id || known.has(id)) return [];
    known.add(id);
    const isMatch = foldText(searched).includes(wanted) || foldText(id).startsWith(wanted);
    return isMatch ? [{ ...suggestion, key: id, insert: `@${email || id.slice(0, MENTION_ID_MIN)}` }] : [];
  }

  const inRoom = members.flatMap((member) => {
    if (member.deleted) return [];
    const title = roomMemberName(member);
    const { session_id, user_id = "", label, project_id } = member;
    if (!session_id) return suggestOnce(user_id, title, { kind: "person", title }, emailOf(user_id));
    const { name } = sessionDisplayName(label);
    const detail = name === title ? undefined : name;
    return suggestOnce(session_id, `${title} ${name}`, { kind: "session", title, detail, projectId: project_id });
  });
  const agents = threads.flatMap(({ id, title }) =>
    suggestOnce(id, title, { kind: "session", title, detail: botName, projectId }),
  );
  const others = people.flatMap((person) => {
    const { user_id, name, email } = person;
    const title = personName(person);
    return suggestOnce(user_id, `${title} ${email ?? ""}`, { kind: "person", title, detail: name && email }, email);
  });
  const everyone = [
    { token: "here", detail: translate("rooms.mentionHere", { name: roomName }) },
    { token: "everyone", detail: translate("rooms.mentionEveryone") },
  ].flatMap(({ token, detail }): MentionSuggestion | readonly [] => {
    const insert = `@${token}`;
    return token.startsWith(wanted) ? { key: token, insert, title: insert, detail, kind: "everyone" } : [];
  });
  const groups: readonly SuggestionGroup[] = [
    { key: "members", items: [...inRoom.slice(0, MENTION_GROUP_LIMIT), ...everyone] },
    { key: "agents", items: agents.slice(0, MENTION_GROUP_LIMIT) },
    { key: "people", items: others.slice(0, MENTION_GROUP_LIMIT) },
  ];
  return groups.filter(({ items }) => items.length > 0);
}

/** Replaces the mention that is being typed. Returns the text and the new position of the caret. */
export function insertMention(text: string, caret: number, start: number, insert: string): readonly [string, number] {
  const rest = text
    .slice(caret)
    .replace(/^[\p{L}\p{M}\p{N}_.+@-]*/u, "")
    .replace(/^ /, "");
  const before = `${text.slice(0, start)}${insert} `;
  return [before + rest, before.length];
}
