import { type Accelerator, parseAccelerator } from "./accelerator";

/** Accelerator key names whose `KeyboardEvent.key` is different. */
const KEY_NAMES: Readonly<Record<string, string>> = { Plus: "+", Space: " " };

/** Parses an accelerator for `isChordPressed`. */
export function chordOf(accelerator: string): Accelerator {
  const { key, ...held } = parseAccelerator(accelerator);
  return { ...held, key: KEY_NAMES[key] ?? key };
}

/**
 * Whether a key event matches the chord. This function is serialised into pages, so it must not reference anything but
 * its arguments.
 */
export function isChordPressed(event: KeyboardEvent, { control, alt, shift, command, key }: Accelerator): boolean {
  const isHeld = event.ctrlKey === control && event.altKey === alt && event.metaKey === command;
  // Ignore Shift for symbols such as "+", because only some keyboard layouts need it for them.
  const isShift = event.shiftKey === shift || (!shift && !/^[A-Z]$|^F\d/.test(key));
  // Compare the physical key on layouts without Latin letters, and on those that need Shift for digits, such as French.
  const isPhysicalKey = event.code === `Key${key}` || event.code === `Digit${key}`;
  const isKey = event.key.toUpperCase() === key || (event.key > "~" && isPhysicalKey);
  return isHeld && isShift && isKey;
}
