import { statusOf } from "@shared/errors/status";
import { useCallback, useSyncExternalStore } from "react";
import { type ZodType, z } from "zod";
import { isDeepEqual } from "@/lib/records/structural-sharing";
import { readEntry, writeEntry } from "./stored-entries";

/**
 * What the user types into forms, editors and cards, while it is neither saved nor discarded. It survives its component
 * and a reload. The message box has drafts of its own (`drafts.ts`).
 */
const KEY = "vym-kept-inputs";

/** The inputs that were read or changed since the page loaded. */
const inputs = new Map<string, unknown>();
const listeners = new Set<() => void>();

export interface KeptInput<Value> {
  readonly value: Value;
  /** Whether it differs from what is saved. */
  readonly isChanged: boolean;
  /**
   * A function gets the current value, and ends the input if it returns undefined. Use one for the outcome of a save: the
   * user may have typed on meanwhile, and the component may be gone.
   */
  change(next: Value | ((current: Value) => Value | undefined)): void;
  /** Call it once the input was saved or the user has discarded it: the saved value shows again. */
  end(): void;
}

/**
 * State for a form field that must not be lost with its component. `id` names the field and its subject, such as
 * `edit ${messageId}`. `saved` is what shows until the user changes it; it must be stable. `shape` must be too.
 */
export function useKeptInput<Value>(id: string, saved: Value, shape: ZodType<Value>): KeptInput<Value> {
  const read = useCallback(() => readKeptInput(id, shape) ?? saved, [id, saved, shape]);
  const value = useSyncExternalStore(subscribe, read);
  return {
    value,
    isChanged: !isDeepEqual(value, saved),
    change(next) {
      const changed = next instanceof Function ? next(read()) : next;
      keepInput(id, isDeepEqual(changed, saved) ? undefined : changed);
    },
    end: () => keepInput(id, undefined),
  };
}

/** A plain string is the text of an edit that an earlier version stored without its base. */
const editShape = z
  .union([
    z.string().transform((text) => ({ text, base: undefined })),
    z.object({ text: z.string(), base: z.string().optional() }),
  ])
  .nullable();

export interface KeptEdit extends Pick<KeptInput<string>, "value" | "isChanged" | "end"> {
  change(text: string): void;
  /**
   * Ends the edit if `store` succeeds. `store` gets the saved text when the user began to type, and must fail with a 409
   * if somebody else has changed it since. The user then knows, so the next call gets undefined and may overwrite.
   */
  save(store: (base: string | undefined) => Promise<unknown>): Promise<void>;
}

/** Like `useKeptInput`, for a saved text that other windows or people change too. */
export function useKeptEdit(id: string, saved: string): KeptEdit {
  const { value: edit, change, end } = useKeptInput<z.infer<typeof editShape>>(id, null, editShape);
  const value = edit?.text ?? saved;
  return {
    value,
    isChanged: value !== saved,
    change: (text) => change(text === saved ? null : edit ? { ...edit, text } : { text, base: saved }),
    end,
    async save(store) {
      try {
        await store(edit ? edit.base : saved);
        change((typed) => (!typed || typed.text === value ? null : { text: typed.text, base: value }));
      } catch (error) {
        if (statusOf(error) === 409) change((typed) => typed && { text: typed.text });
        throw error;
      }
    },
  };
}

/** For a form whose state is outside React. Undefined if nothing is kept. */
export function readKeptInput<Value>(id: string, shape: ZodType<Value>): Value | undefined {
  if (!inputs.has(id)) inputs.set(id, shape.safeParse(readEntry(KEY, id)).data);
  return inputs.get(id) as Value | undefined; // `shape` has checked it
}

/** Replaces a kept input from outside its form; undefined ends it. */
export function keepInput(id: string, value: unknown): void {
  inputs.set(id, value);
  writeEntry(KEY, id, value);
  for (const changed of listeners) changed();
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
