import { useEffect, useEffectEvent } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { useStore } from "@/store";

/** Null if the user has typed nothing that is not saved. */
const typedShape = z
  .object({
    text: z.string(),
    /** What the store shows until it publishes the response, one frame after the write has settled. */
    optimistic: z.string(),
    /** The field's value in the backend after the write; missing while the write is pending. */
    stored: z.string().optional(),
  })
  .nullable();
type Typed = z.infer<typeof typedShape>;

export interface ProfileText {
  readonly text: string;
  /** True once it is known that the backend does not have `text`. */
  readonly isUnsaved: boolean;
  change(text: string): void;
}

/**
 * The text of one of a bot's profile fields. The typed text outlives the write's response, which may have trimmed or
 * refused it, and the panel; only a later change from elsewhere replaces it. Text that `canSave` rejects is shown but not
 * written.
 */
export function useProfileText(
  botId: string,
  field: "name" | "title" | "description" | "soul",
  saved: string,
  canSave: (text: string) => boolean = () => true,
): ProfileText {
  const store = useStore();
  const kept = useKeptInput<Typed>(`${field} of ${botId}`, null, typedShape);
  const isReplaced = isChangedElsewhere(kept.value, saved);
  const typed = isReplaced ? null : kept.value;

  async function settle(pending: NonNullable<Typed>) {
    const bot = await store.botPatchesSettled(botId);
    const stored = bot ? (bot[field] ?? "") : saved;
    const isIgnored = field === "name" && pending.text.trim() === "";
    const unsaved = isIgnored || stored === pending.text ? null : { ...pending, stored };
    kept.change((current) => (current === pending ? unsaved : current));
  }
  function change(text: string) {
    const isWritten = canSave(text);
    const pending = { text, optimistic: isWritten ? text : saved };
    kept.change(pending);
    if (isWritten) store.dispatch({ type: "updateBot", botId, patch: { [field]: text } });
    void settle(pending);
  }

  const sync = useEffectEvent(() => {
    if (isReplaced) kept.end();
    else if (typed && typed.stored === undefined) void settle(typed); // the page may have closed during the write
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a replaced text must not come back
  useEffect(sync, [isReplaced]);

  const text = typed?.text ?? saved;
  const isUnsaved = typed?.stored !== undefined && saved !== (field === "name" ? text.trim() : text);
  return { text, isUnsaved, change };
}

function isChangedElsewhere(typed: Typed, saved: string): boolean {
  return typed?.stored !== undefined && saved !== typed.stored && saved !== typed.optimistic;
}
