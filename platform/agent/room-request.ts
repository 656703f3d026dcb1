import { parseRoomDigestPrompt } from "@shared/rooms/cloud-room-prompt";
import { findMentionTarget, findRoomTokens } from "@shared/rooms/mention-tokens";
import { findMentions } from "@shared/rooms/mentions";
import type { RoomLine, RoomPrompt } from "@shared/rooms/room-note";
import { sessionDisplayName } from "@shared/rooms/session-label";
import type { RuntimeMessage } from "@shared/runtime/messages";
import { type CloudRoomPrompt, type Request, readRequest } from "./request";
import type { AgentSettings } from "./settings";

/** The mentions at the start of each line. */
const LEADING_MENTIONS = /^(?:[ \t]*@[a-z0-9][\w.+-]*(?:@[\w.-]+)?[,:]?(?!\S))+[ \t]*/gim;

/** More than the longest name of a bot, so that each mention costs the same in a long line. */
const MENTION_LENGTH_MAX = 250;

type Names = Pick<AgentSettings, "botName" | "colleagues">;

/** What a message asks of the bot, without the mentions that address it in a room. */
export function requestedText({ text, room, cloudRoom }: Request, names: Names): string {
  if (room) return requestedInRoom(text, room, names);
  return cloudRoom ? requestedInCloudRoom(text, cloudRoom, names) : text;
}

/** The name of the bot whose mention led to the request, if any. */
export function handedOverBy({ room, cloudRoom }: Request): string | undefined {
  if (cloudRoom?.sender.kind === "session") return sessionDisplayName(cloudRoom.sender.name).name;
  return room?.handedOverBy;
}

/** The messages of the room that the bot had missed before the latest request. */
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
 * A person's text without the mentions at the start of its lines. Of another bot's text only what follows the mention
 * of this one, up to the end of the line.
 */
function requestedInCloudRoom(text: string, { sender }: CloudRoomPrompt, { botName }: Names): string {
  if (sender.kind === "member") return text.replace(LEADING_MENTIONS, "");
  const mentions = findRoomTokens(text).filter(({ kind }) => kind === "mention");
  // The bot may be mentioned by a name that it only has in the room.
  const isMine = ({ text }: { text: string }) => findMentionTarget(text, [{ ids: [], names: [botName] }]);
  const mention = mentions.find(isMine) ?? mentions[0];
  return (mention && text.slice(mention.end).split("\n")[0]?.trim()) ?? "";
}

/**
 * What a room's message asks of the bot: the text without the mentions at the start of its lines. If another bot handed
 * over, it is what follows the mention in that bot's message, up to the end of the line.
 */
function requestedInRoom(text: string, { handedOverBy, missed }: RoomPrompt, names: Names): string {
  if (!handedOverBy) return withoutMentions(text, names);
  const handOver = missed.findLast(({ from, text }) => from === handedOverBy && mentionOf(names, text));
  const mention = handOver && mentionOf(names, handOver.text);
  return (mention && handOver.text.slice(mention.end).split("\n")[0]?.trim()) ?? "";
}

function withoutMentions(text: string, { botName, colleagues }: Names): string {
  const peers = [{ name: botName }, ...colleagues];
  const strip = (line: string): string => {
    for (let rest = line; ; ) {
      const text = rest.trimStart();
      const [first] = findMentions(text.slice(0, MENTION_LENGTH_MAX), peers, true);
      if (first?.start !== 0) return rest;
      rest = text.slice(first.end).replace(/^[,:]/, "");
    }
  };
  return text.split("\n").map(strip).join("\n");
}

function mentionOf({ botName }: Names, text: string) {
  return findMentions(text, [{ name: botName }])[0];
}
