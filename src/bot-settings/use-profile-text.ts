import { useState } from "react";
import { useStore } from "@/store";

interface Typed {
  readonly text: string;
  /** What the store shows until it publishes the response, one frame after the write has settled. */
  readonly optimistic: string;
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
  if (typed?.stored !== undefined && saved !== typed.stored && saved !== typed.optimistic) setTyped(undefined);

  async function change(text: string) {
    const isWritten = canSave(text);
    const pending = { text, optimistic: isWritten ? text : saved };
    setTyped(pending);
    if (isWritten) store.dispatch({ type: "updateBot", botId, patch: { [field]: text } });
    const bot = await store.botPatchesSettled(botId);
    const stored = bot ? (bot[field] ?? "") : saved;
    const isIgnored = field === "name" && text.trim() === "";
    setTyped((current) => {
      if (current !== pending) return current;
      return isIgnored || stored === text ? undefined : { ...pending, stored };
    });
  }

  const text = typed?.text ?? saved;
  const isUnsaved = typed?.stored !== undefined && saved !== (field === "name" ? text.trim() : text);
  return { text, isUnsaved, change };
}
