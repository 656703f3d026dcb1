import { type KeyboardEvent, type RefObject, useId, useRef, useState } from "react";
import { writeDraft } from "@/lib/drafts/drafts";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";
import type { Conversation } from "../conversation";
import { typeText } from "../text/type-text";
import { type Suggestion, suggestedText, suggestionsFor, type Typed, typedAt } from "./suggestion";
import { optionId } from "./suggestion-list";

/** Offers to finish the name or the command that is being typed, and answers the keys for it. */
export function useSuggestions({ reader, draftId }: Conversation, field: RefObject<HTMLTextAreaElement | null>) {
  const listId = useId();
  const [typed, setTyped] = useState<Typed | null>(null);
  const [chosen, setChosen] = useState(0);
  // The field stays when the thread changes, and what was typed is a place in the text that has gone.
  const [typedIn, setTypedIn] = useState(draftId);
  if (typedIn !== draftId) {
    setTypedIn(draftId);
    setTyped(null);
  }
  const dismissed = useRef<number>(undefined);
  const engines = useAppStore(({ instances }) => instances);
  const bots = useAppStore((state): readonly Bot[] => (typed ? state.bots : []));
  const canAuthorSkills = useAppStore(({ config }) => config?.features.skillAuthoring !== false);
  const suggestions = typed ? suggestionsFor(typed, { reader, bots, engines, canAuthorSkills }) : [];

  /** Looks at what stands before the caret. After an edit, a list that was sent away may come again. */
  function look(isEdited: boolean) {
    const { value = "", selectionStart = 0, selectionEnd = 0 } = field.current ?? {};
    if (isEdited) dismissed.current = undefined;
    const now = selectionStart === selectionEnd ? typedAt(value, selectionStart) : null;
    const next = now?.start === dismissed.current ? null : now;
    if (next?.sign === typed?.sign && next?.start === typed?.start && next?.query === typed?.query) return;
    setTyped(next);
    setChosen(0);
  }
  function pick(suggestion: Suggestion) {
    if (!field.current || !typed) return;
    typeText(field.current, suggestedText(suggestion), typed.start, field.current.selectionStart);
    if (suggestion.kind === "command") writeDraft(draftId, { channelMode: "chat" });
  }
  /** Answers whether the key was meant for the list. */
  function answerKey({ key, ...held }: KeyboardEvent): boolean {
    const suggestion = suggestions[chosen];
    if (!suggestion || held.shiftKey || held.ctrlKey || held.metaKey || held.altKey) return false;
    const { length } = suggestions;
    if (key === "ArrowDown") setChosen((chosen + 1) % length);
    else if (key === "ArrowUp") setChosen((chosen + length - 1) % length);
    else if (key === "Enter" || key === "Tab") pick(suggestion);
    else if (key === "Escape") {
      dismissed.current = typed?.start;
      setTyped(null);
    } else return false;
    return true;
  }
  const isOpen = suggestions.length > 0;
  return {
    look,
    close: () => setTyped(null),
    answerKey,
    list: isOpen ? { id: listId, suggestions, chosen, onChoose: setChosen, onPick: pick } : undefined,
    /** For the text field, whose focus the list borrows. */
    fieldProps: {
      "aria-autocomplete": "list",
      "aria-controls": isOpen ? listId : undefined,
      "aria-activedescendant": isOpen ? optionId(listId, chosen) : undefined,
    },
  } as const;
}
