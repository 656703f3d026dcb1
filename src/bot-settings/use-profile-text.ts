import { useState } from "react";
import { useStore } from "@/store";

interface Typed {
  readonly text: string;
  /** The field's value in the backend after the write; missing while the write is pending. */
  readonly stored?: string;
}

export interface ProfileText {
  readonly text: string;
  /** True once it is known that the backend does not have `text`. */
  readonly isUnsaved: boolean;
  change(text: string): void;
}

/**
 * The text of one of a bot's profile fields. The typed text outlives the write's response, which may have trimmed or
 * refused it; only a later change from elsewhere replaces it. Text that `canSave` rejects is shown but not written.
 */
export function useProfileText(
  botId: string,
  field: "name" | "title" | "description" | "soul",
  saved: string,
  canSave: (text: string) => boolean = () => true,
): ProfileText {
  const store = useStore();
  const [typed, setTyped] = useState<Typed>();
  // `saved` still equals the typed text until the store publishes the response with the next frame.
  if (typed?.stored !== undefined && saved !== typed.stored && saved !== typed.text) setTyped(undefined);

  async function change(text: string) {
    const pending = { text };
    setTyped(pending);
    if (canSave(text)) store.dispatch({ type: "updateBot", botId, patch: { [field]: text } });
    const bot = await store.botPatchesSettled(botId);
    const stored = bot ? (bot[field] ?? "") : saved;
    const isIgnored = field === "name" && text.trim() === "";
    setTyped((current) => {
      if (current !== pending) return current;
      return isIgnored || stored === text ? undefined : { text, stored };
    });
  }

  const isTrimmedName = field === "name" && typed?.text.trim() === typed?.stored;
  return { text: typed?.text ?? saved, isUnsaved: typed?.stored !== undefined && !isTrimmedName, change };
}
