import { type KeyboardEvent, useState } from "react";
import {
  buildMentionSuggestions,
  type MentionableRoom,
  type MentionQuery,
  type MentionSuggestion,
} from "./mention-suggestions";

/** The suggestions for the mention at the caret, including their keyboard handling. */
export function useMentionSuggestions(
  typed: MentionQuery | undefined,
  room: MentionableRoom,
  onPick: (suggestion: MentionSuggestion) => void,
) {
  /** The position of the mention whose suggestions were closed. */
  const [dismissed, setDismissed] = useState<number>();
  const [chosen, setChosen] = useState({ mention: "", index: 0 });
  const mention = typed?.start === dismissed ? undefined : typed;
  const groups = mention ? buildMentionSuggestions(mention.query, room) : [];
  const suggestions = groups.flatMap(({ items }) => items);
  const mentionKey = mention ? `${mention.start} ${mention.query}` : "";
  const index = chosen.mention === mentionKey ? chosen.index : 0;
  const choose = (next: number) => setChosen({ mention: mentionKey, index: next });

  /** Returns whether the list handled the key. */
  function handleKeyDown(event: KeyboardEvent): boolean {
    const suggestion = suggestions[index];
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (mention && event.key === "Escape") {
      event.stopPropagation();
      setDismissed(mention.start);
    } else if (suggestion && step) choose((index + step + suggestions.length) % suggestions.length);
    else if (suggestion && ((event.key === "Enter" && !event.shiftKey) || event.key === "Tab")) onPick(suggestion);
    else return false;
    return true;
  }
  return {
    /** Lets a closed list open again. */
    reopen: () => setDismissed(undefined),
    handleKeyDown,
    /** Undefined while the list is closed. */
    list: mention && {
      groups,
      chosen: suggestions[index],
      onPoint: (suggestion: MentionSuggestion) => choose(suggestions.indexOf(suggestion)),
    },
  };
}
