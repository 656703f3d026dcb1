import { findMentions } from "@shared/rooms/mentions";
import type { RoomPrompt } from "@shared/rooms/room-note";
import type { AgentSettings } from "./settings";

type Names = Pick<AgentSettings, "botName" | "colleagues">;

/**
 * What a room's message asks of the bot: the text without the mentions at the start of its lines. If another bot handed
 * over, it is what follows the mention in that bot's message, up to the end of the line.
 */
export function requestedInRoom(text: string, { handedOverBy, missed }: RoomPrompt, names: Names): string {
  if (!handedOverBy) return withoutMentions(text, names);
  const handOver = missed.findLast(({ from, text }) => from === handedOverBy && mentionOf(names, text));
  const mention = handOver && mentionOf(names, handOver.text);
  return (mention && handOver.text.slice(mention.end).split("\n")[0]?.trim()) ?? "";
}

function withoutMentions(text: string, { botName, colleagues }: Names): string {
  const peers = [{ name: botName }, ...colleagues];
  const strip = (line: string): string => {
    const [first] = findMentions(line.trimStart(), peers, true);
    return first?.start === 0 ? strip(line.trimStart().slice(first.end).replace(/^[,:]/, "")) : line;
  };
  return text.split("\n").map(strip).join("\n");
}

function mentionOf({ botName }: Names, text: string) {
  return findMentions(text, [{ name: botName }])[0];
}
