import { useCallback, useSyncExternalStore } from "react";
import type { ZodType } from "zod";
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
