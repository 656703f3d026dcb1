import { type KeyboardEvent, type RefObject, useId, useRef, useState } from "react";
import { writeDraft } from "@/lib/drafts/drafts";
import { replaceRangeAsTyped } from "@/lib/keyboard/replace-range-as-typed";
import type { Bot } from "@/lib/records/bot";
import { skillAuthoringEnabled } from "@/lib/settings/skill-authoring";
import { useAppStore } from "@/store";
import type { Conversation } from "../conversation";
import { type Suggestion, suggestedText, suggestionsFor, type Trigger, triggerAt } from "./suggestion";
import { optionId } from "./suggestion-list";
import { useThreadFiles } from "./use-thread-files";

/** Autocomplete for mentions and slash commands, including its keyboard handling. */
export function useSuggestions(
  { recipient, draftId, execution }: Conversation,
  field: RefObject<HTMLTextAreaElement | null>,
) {
  const listId = useId();
  const [trigger, setTrigger] = useState<Trigger | null>(null);
  const [chosen, setChosen] = useState(0);
  // The field stays mounted across threads, so reset the trigger: its offset refers to the previous thread's text.
  const [triggerDraftId, setTriggerDraftId] = useState(draftId);
  if (triggerDraftId !== draftId) {
    setTriggerDraftId(draftId);
    setTrigger(null);
  }
  const dismissed = useRef<number>(undefined);
  const engines = useAppStore(({ instances }) => instances);
  const bots = useAppStore((state): readonly Bot[] => (trigger ? state.bots : []));
  const canAuthorSkills = useAppStore(({ config }) => skillAuthoringEnabled(config));
  const files = useThreadFiles(execution, trigger?.sign === "@");
  const suggestions = trigger ? suggestionsFor(trigger, { recipient, bots, engines, canAuthorSkills, files }) : [];

  /** Recomputes the trigger from the text before the caret. An edit lets a dismissed list reopen. */
  function refresh(isEdited: boolean) {
    const { value = "", selectionStart = 0, selectionEnd = 0 } = field.current ?? {};
    if (isEdited) dismissed.current = undefined;
    const now = selectionStart === selectionEnd ? triggerAt(value, selectionStart) : null;
    const next = now?.start === dismissed.current ? null : now;
    if (next?.sign === trigger?.sign && next?.start === trigger?.start && next?.query === trigger?.query) return;
    setTrigger(next);
    setChosen(0);
  }
  function insertSuggestion(suggestion: Suggestion) {
    if (!field.current || !trigger) return;
    replaceRangeAsTyped(field.current, suggestedText(suggestion), trigger.start, field.current.selectionStart);
    if (suggestion.kind === "command") writeDraft(draftId, { channelMode: "chat" });
  }
  /** Returns whether the list handled the key. */
  function handleKeyDown({ key, ...modifiers }: KeyboardEvent): boolean {
    const suggestion = suggestions[chosen];
    if (!suggestion || modifiers.shiftKey || modifiers.ctrlKey || modifiers.metaKey || modifiers.altKey) return false;
    const { length } = suggestions;
    if (key === "ArrowDown") setChosen((chosen + 1) % length);
    else if (key === "ArrowUp") setChosen((chosen + length - 1) % length);
    else if (key === "Enter" || key === "Tab") insertSuggestion(suggestion);
    else if (key === "Escape") {
      dismissed.current = trigger?.start;
      setTrigger(null);
    } else return false;
    return true;
  }
  const isOpen = suggestions.length > 0;
  return {
    refresh,
    close: () => setTrigger(null),
    handleKeyDown,
    list: isOpen ? { id: listId, suggestions, chosen, onChoose: setChosen, onPick: insertSuggestion } : undefined,
    /** ARIA attributes for the text field, which keeps focus while the list is open. */
    fieldProps: {
      "aria-autocomplete": "list",
      "aria-controls": isOpen ? listId : undefined,
      "aria-activedescendant": isOpen ? optionId(listId, chosen) : undefined,
    },
  } as const;
}
