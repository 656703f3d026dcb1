import { statusOf } from "@shared/errors/status";
import { isDeepEqual } from "@shared/values/deep-equal";
import { useCallback, useSyncExternalStore } from "react";
import { type ZodType, z } from "zod";
import { readEntry, writeEntry } from "./stored-entries";

/**
 * Stores what the user types into forms, editors and cards until it is saved or discarded. It survives unmounting the
 * component and reloading the page. The message box stores its drafts separately (`drafts.ts`).
 */
const KEY = "vym-kept-inputs";

/**
 * Delay before reading inputs that another window has changed. When another account signs in, many keys change in a
 * row, and only after the last change is it clear whose inputs they contain.
 */
const FOLLOW_DELAY_MS = 250;

/** The inputs that were read or changed since the page loaded, by id. */
const inputs = new Map<string, unknown>();
/** The ids of inputs that do not follow the edits of other windows. */
const ownInputs = new Set<string>();
const listeners = new Set<() => void>();

export interface KeptInput<Value> {
  readonly value: Value;
  /** Whether the value differs from the saved one. */
  readonly isChanged: boolean;
  /**
   * Sets the value. After saving, pass a function: it receives the current value, which the user may have changed in
   * the meantime, and returns undefined to discard the input. This works even after the component has unmounted.
   */
  change(next: Value | ((current: Value) => Value | undefined)): void;
  /** Discards the input, so that the saved value shows again. Call it after saving, or when the user cancels. */
  discard(): void;
}

/**
 * State for a form field that survives unmounting its component. `id` names the field and its subject, such as `edit
 * ${messageId}`. `saved` is shown until the user changes it. Both `saved` and `shape` must be stable references. The
 * same field in another window shows the same input, unless `followsWindows` is false: use that for a field that saves
 * itself.
 */
export function useKeptInput<Value>(
  id: string,
  saved: Value,
  shape: ZodType<Value>,
  followsWindows = true,
): KeptInput<Value> {
  if (!followsWindows) ownInputs.add(id);
  const read = useCallback(() => readKeptInput(id, shape) ?? saved, [id, saved, shape]);
  const value = useSyncExternalStore(subscribeToInputs, read);
  return {
    value,
    isChanged: !isDeepEqual(value, saved),
    change(next) {
      if (followTimer !== undefined) followOtherWindows(); // `next` must not work on a value that is out of date
      const changed = next instanceof Function ? next(read()) : next;
      keepInput(id, isDeepEqual(changed, saved) ? undefined : changed);
    },
    discard: () => keepInput(id, undefined),
  };
}

/**
 * Validates a stored edit. Earlier versions stored the edited text as a plain string, without the text that it was
 * based on.
 */
const editShape = z
  .union([
    z.string().transform((text) => ({ text, base: undefined })),
    z.object({ text: z.string(), base: z.string().optional() }),
  ])
  .nullable();

export interface KeptEdit extends Pick<KeptInput<string>, "value" | "isChanged" | "discard"> {
  /** Whether `save` would overwrite a text that someone else has saved since the user began to type. */
  readonly isConflicting: boolean;
  change(text: string): void;
  /**
   * Calls `store` and ends the edit if it succeeds. `store` receives the saved text from when the user began to type,
   * and must reject with status 409 if someone else has changed it since. The user is then aware of the conflict, so
   * the next call passes undefined, which allows overwriting.
   */
  save(store: (base: string | undefined) => Promise<unknown>): Promise<void>;
}

/** Like `useKeptInput`, for a saved text that other windows or people may also change. */
export function useKeptEdit(id: string, saved: string): KeptEdit {
  const { value: edit, change, discard: end } = useKeptInput<z.infer<typeof editShape>>(id, null, editShape);
  const value = edit?.text ?? saved;
  return {
    value,
    isChanged: value !== saved,
    isConflicting: edit !== null && edit.base === undefined,
    change: (text) => change(text === saved ? null : edit ? { ...edit, text } : { text, base: saved }),
    discard: end,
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

/** The id of the kept input that holds the edited text of a sent message. */
export function messageEditId(messageId: string): string {
  return `edit ${messageId}`;
}

/** Reads a kept input outside React. Returns undefined if there is none. */
export function readKeptInput<Value>(id: string, shape: ZodType<Value>): Value | undefined {
  if (!inputs.has(id)) inputs.set(id, shape.safeParse(readEntry(KEY, id)).data);
  return inputs.get(id) as Value | undefined; // validated by `shape` when it was read or set
}

/** Sets a kept input from outside its form; undefined discards it. */
export function keepInput(id: string, value: unknown): void {
  inputs.set(id, value);
  writeEntry(KEY, id, value);
  for (const changed of listeners) changed();
}

function subscribeToInputs(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}

let followTimer: ReturnType<typeof setTimeout> | undefined;
globalThis.addEventListener?.("storage", ({ key }) => {
  if (key !== KEY) return;
  clearTimeout(followTimer);
  followTimer = setTimeout(followOtherWindows, FOLLOW_DELAY_MS);
});

/** Reads the inputs again that other windows have changed. Without this, the next change here would overwrite them. */
function followOtherWindows(): void {
  clearTimeout(followTimer);
  followTimer = undefined;
  for (const [id, value] of inputs) {
    if (!ownInputs.has(id) && !isDeepEqual(value, readEntry(KEY, id))) inputs.delete(id);
  }
  for (const changed of listeners) changed();
}
