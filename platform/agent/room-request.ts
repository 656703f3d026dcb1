import { parseRoomDigestPrompt } from "@shared/rooms/cloud-room-prompt";
import { blankQuotations } from "@shared/rooms/code-regions";
import { findMentionTarget, findRoomTokens } from "@shared/rooms/mention-tokens";
import { findMentions } from "@shared/rooms/mentions";
import type { RoomLine, RoomPrompt } from "@shared/rooms/room-note";
import { sessionDisplayName } from "@shared/rooms/session-label";
import type { RuntimeMessage } from "@shared/runtime/messages";
import { type CloudRoomPrompt, type Request, readRequest } from "./request";
import type { AgentSettings } from "./settings";

/** Matches the mentions at the start of each line. */
const LEADING_MENTIONS = /^(?:[ \t]*@[a-z0-9][\w.+-]*(?:@[\w.-]+)?[,:]?(?!\S))+[ \t]*/gim;

/**
 * The maximum length of text that is searched for a mention. It exceeds the length of any bot's name, and keeps the
 * cost of each mention constant in long lines.
 */
const MENTION_LENGTH_MAX = 250;

type Names = Pick<AgentSettings, "botName" | "colleagues">;

/** Returns the text of a request, without the mentions that address the bot in a room. */
export function requestedText({ text, room, cloudRoom }: Request, names: Names): string {
  if (room) return requestedInRoom(text, room, names);
  return cloudRoom ? requestedInCloudRoom(text, cloudRoom, names) : text;
}

/** Returns the name of the bot that handed over the request by mentioning this one, if any. */
export function handedOverBy({ room, cloudRoom }: Request): string | undefined {
  if (cloudRoom?.sender.kind === "session") return sessionDisplayName(cloudRoom.sender.name).name;
  return room?.handedOverBy;
}

/** Returns the messages of the room that the bot had not seen before the latest request. */
export function missedInRoom(messages: readonly RuntimeMessage[]): readonly RoomLine[] {
  const index = messages.findLastIndex(({ info }) => info.role === "user");
  const asked = messages[index];
  const request = asked && readRequest(asked);
  if (!request?.cloudRoom) return request?.room?.missed ?? [];
  const [part] = messages[index - 1]?.parts ?? [];
  const digest = part?.type === "text" ? parseRoomDigestPrompt(part.text) : undefined;
  return (digest?.lines ?? []).map(({ sender, text }) => ({
    from: sender.kind === "session" ? sessionDisplayName(sender.name).name : sender.name,
    text,
  }));
}

/**
 * Returns the part of a cloud room's message that is addressed to this bot. For a person's message that is the text
 * without the mentions at the start of its lines. For another bot's message it is only the text between the mention of
 * this bot and the end of the line.
 */
function requestedInCloudRoom(text: string, { sender }: CloudRoomPrompt, { botName }: Names): string {
  if (sender.kind === "member") return text.replace(LEADING_MENTIONS, "");
  const mentions = findRoomTokens(blankQuotations(text)).filter(({ kind }) => kind === "mention");
  // Compare the name too: the bot may have another name in this room.
  const isMine = ({ text }: { text: string }) => findMentionTarget(text, [{ ids: [], names: [botName] }]);
  const mention = mentions.find(isMine) ?? mentions[0];
  return (mention && text.slice(mention.end).split("\n")[0]?.trim()) ?? "";
}

/**
 * Returns the part of a room's message that is addressed to this bot. For a message of the user, that is the text
 * without the mentions at the start of its lines. If another bot handed over, it is the text in that bot's message
 * between the mention of this bot and the end of the line.
 */
function requestedInRoom(text: string, { handedOverBy, missed }: RoomPrompt, names: Names): string {
  if (!handedOverBy) return withoutMentions(text, names);
  const handOver = missed.findLast(({ from, text }) => from === handedOverBy && findMentionOfBot(names, text));
  const mention = handOver && findMentionOfBot(names, handOver.text);
  return (mention && handOver.text.slice(mention.end).split("\n")[0]?.trim()) ?? "";
}

function withoutMentions(text: string, { botName, colleagues }: Names): string {
  const peers = [{ name: botName }, ...colleagues];
  const stripLeadingMentions = (line: string): string => {
    for (let rest = line; ; ) {
      const text = rest.trimStart();
      const [first] = findMentions(text.slice(0, MENTION_LENGTH_MAX), peers, true);
      if (first?.start !== 0) return rest;
      rest = text.slice(first.end).replace(/^[,:]/, "");
    }
  };
  return text.split("\n").map(stripLeadingMentions).join("\n");
}

function findMentionOfBot({ botName }: Names, text: string) {
  return findMentions(blankQuotations(text), [{ name: botName }])[0];
}
