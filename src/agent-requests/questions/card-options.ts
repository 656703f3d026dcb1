import type { MessageCard } from "@/lib/records/card";
import type { ChatMessage, OptionsMessage } from "@/lib/records/message";

const OPTION_LETTERS = ["A", "B", "C", "D", "E", "F"] as const;

/** The option that the backend adds to each question; the backend expects it back in English. */
export const SKIP_OPTION = "Skip";

export interface LetteredOption {
  readonly letter: (typeof OPTION_LETTERS)[number];
  readonly text: string;
}

/** A card's options, deduplicated and lettered A to F. */
export function cardOptions({ options }: Pick<MessageCard, "options">): readonly LetteredOption[] {
  const texts = [...new Set(options.map((option) => option.trim()).filter(Boolean))];
  return OPTION_LETTERS.flatMap((letter, index) => {
    const text = texts[index];
    return text ? { letter, text } : [];
  });
}

/**
 * Whether a card of suggested replies (no pending request) is obsolete: answered, dismissed or followed by a user
 * message.
 */
export function isSpentCard({ id, card }: OptionsMessage, messages: readonly ChatMessage[]): boolean {
  if (card.requestId) return false;
  if (card.dismissed || card.answered) return true;
  const place = messages.findIndex((message) => message.id === id);
  return messages.slice(place + 1).some(({ role, kind }) => role === "user" && kind === "text");
}
