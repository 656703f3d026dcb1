import { useEffect, useEffectEvent } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { useStore } from "@/store";

/** The text that the user has typed, with the state of its save. Null if there is no unsaved text. */
const typedShape = z
  .object({
    text: z.string(),
    /**
     * The store's optimistic value, if it is not `text`. It stays until the store publishes the response, one frame
     * after the write has settled.
     */
    optimistic: z.string().optional(),
    /** The field's value in the backend after the write; missing while the write is pending. */
    stored: z.string().optional(),
    /** The saved text when the user began to type. */
    base: z.string().optional(),
  })
  .nullable();
type Typed = z.infer<typeof typedShape>;

type ProfileField = "name" | "title" | "description" | "soul";

export interface ProfileText {
  readonly text: string;
  /** True once it is known that the backend does not have `text`. */
  readonly isUnsaved: boolean;
  /** The saved instructions, if another person has changed them since the user began to type. Nothing is saved then. */
  readonly theirs?: string | undefined;
  change(text: string): void;
}

export interface SoulText extends ProfileText {
  /** Saves the typed text in place of `theirs`. */
  overwrite(): void;
  /** Drops the typed text. */
  discard(): void;
}

/**
 * The text of one of a bot's profile fields. Typed text survives the response to its save, which may have trimmed or
 * rejected it, and the closing of the panel. Only a later change from elsewhere replaces it, but never a soul or a
 * rejected blurb, which may be long. Text that `canSave` rejects is shown but not saved.
 */
export function useProfileText(
  botId: string,
  field: ProfileField,
  saved: string,
  canSave: (text: string) => boolean = () => true,
): SoulText {
  const store = useStore();
  const kept = useKeptInput<Typed>(`${field} of ${botId}`, null, typedShape, false);
  const isReplaced = isReplacedElsewhere(field, kept.value, saved);
  const typed = isReplaced ? null : kept.value;
  const theirs = field === "soul" ? conflictingText(typed, saved) : undefined;

  async function finishSave(pending: NonNullable<Typed>) {
    const bot = await store.botPatchesSettled(botId);
    const stored = bot ? (bot[field] ?? "") : saved;
    const unsaved = stored === pending.text ? null : { ...pending, stored };
    kept.change((current) => (current === pending ? unsaved : current));
  }
  function saveText(text: string, base: string) {
    const isSavable = canSave(text);
    const pending = { text, base, ...(!isSavable && { optimistic: saved }) };
    kept.change(pending);
    const patch = field === "soul" ? { soul: text, soulBefore: base } : { [field]: text };
    if (isSavable) store.dispatch({ type: "updateBot", botId, patch });
    // Warn the user before the page closes: the save would be interrupted, and nothing repeats it after a restart.
    void confirmPageCloseDuring(finishSave(pending));
  }
  function changeText(text: string) {
    if (typed && theirs !== undefined) kept.change({ ...typed, text });
    else saveText(text, typed?.base ?? saved);
  }

  const text = typed?.text ?? saved;
  /** The backend ignores a blank name. The field stays blank until the user types a name or leaves it. */
  const isBlankName = field === "name" && text.trim() === "";
  const finishOrDropTyped = useEffectEvent(() => {
    const isSavedAfterAll = typed?.stored !== undefined && saved === typed.text; // only the response was lost
    if (isReplaced || isSavedAfterAll || isBlankName) kept.discard();
    else if (typed && typed.stored === undefined) void finishSave(typed); // the page may have closed during the save
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a replaced text must not come back
  useEffect(finishOrDropTyped, [isReplaced]);

  const isUnsaved = typed?.stored !== undefined && !isBlankName && saved !== (field === "name" ? text.trim() : text);
  return { text, isUnsaved, theirs, change: changeText, overwrite: () => saveText(text, saved), discard: kept.discard };
}

function conflictingText(typed: Typed, saved: string): string | undefined {
  if (typed?.stored === undefined || typed.base === undefined) return undefined;
  return [typed.base, typed.text, typed.optimistic].includes(saved) ? undefined : saved;
}

function isReplacedElsewhere(field: ProfileField, typed: Typed, saved: string): boolean {
  if (field === "soul" || typed?.stored === undefined) return false;
  if (field === "description" && typed.stored.trim() !== typed.text.trim()) return false;
  return saved !== typed.stored && saved !== (typed.optimistic ?? typed.text);
}
