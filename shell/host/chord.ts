import { type Accelerator, parseAccelerator } from "./accelerator";

/** The names that the page's key events have for keys that an accelerator names otherwise. */
const KEY_NAMES: Readonly<Record<string, string>> = { Plus: "+", Space: " " };

/** Parses an accelerator for `isChordPressed`. */
export function chordOf(accelerator: string): Accelerator {
  const { key, ...held } = parseAccelerator(accelerator);
  return { ...held, key: KEY_NAMES[key] ?? key };
}

/** Whether a key press is the chord. It is serialised into pages, so it must not reference anything but its arguments. */
export function isChordPressed(event: KeyboardEvent, { control, alt, shift, command, key }: Accelerator): boolean {
  const isHeld = event.ctrlKey === control && event.altKey === alt && event.metaKey === command;
  // Signs such as "+" need Shift on some keyboards and not on others.
  const isShift = event.shiftKey === shift || !/^[A-Z]$|^F\d/.test(key);
  // Layouts without Latin letters are matched by the key's place.
  const isKey = event.key.toUpperCase() === key || (event.key > "~" && event.code === `Key${key}`);
  return isHeld && isShift && isKey;
}
