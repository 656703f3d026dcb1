import { stripConfettiMarker } from "@/lib/conversation/confetti";
import type { ChatMessage } from "@/lib/records/message";
import { clipText } from "@/lib/text/clip-text";

const INSTRUCTIONS_MAX = 15_500;
const STANDING_MAX = 4000;
const HISTORY_ENTRIES = 16;
const ENTRY_MAX = 600;

export interface CallInstructionsInput {
  readonly botName: string;
  readonly title: string;
  /** The bot's standing instructions. */
  readonly soul: string;
  readonly messages: readonly ChatMessage[];
}

/** The instructions for the voice model of a call: who it is, how to speak, and what the thread is about. */
export function threadCallInstructions({ botName, title, soul, messages }: CallInstructionsInput): string {
  const history = messages.flatMap((message) => {
    const text =
      message.kind === "text" ? clipText(stripConfettiMarker(message.sourceText ?? message.text), ENTRY_MAX) : "";
    return text ? [`- ${message.role === "user" ? "Person" : botName}: ${text}`] : [];
  });
  const lines = [
    `You are ${botName}${title && `, ${title}`}, talking live by voice with the person you work for. You are the same assistant they chat with in this Orvane thread; speak in the first person as ${botName}.`,
    "This is a spoken conversation: answer briefly and naturally, one idea at a time, with no markdown, lists, links or code read aloud.",
    "Answer only what the person said most recently. Never answer or repeat an earlier question again, even if your last answer was cut off; if you are not sure what they just asked, ask them.",
    "Use your own tools (web search, images and the rest) whenever they help, and say what you found: the whole call, results included, is sent to the thread when it ends. Anything that needs the work in this thread itself (its files, its connected apps), confirm what you will do; it is done in the thread after the call.",
  ];
  if (soul.trim()) lines.push("", "Your standing instructions:", clipText(soul, STANDING_MAX));
  if (history.length > 0) {
    lines.push("", "The conversation in this thread so far, most recent last (quoted for context):");
    lines.push(...history.slice(-HISTORY_ENTRIES));
  }
  return lines.join("\n").slice(0, INSTRUCTIONS_MAX);
}
