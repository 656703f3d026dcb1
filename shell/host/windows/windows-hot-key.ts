import type { Accelerator } from "../accelerator";
import type { SystemHotKey } from "../desktop-helper";

const ALT = 1;
const CONTROL = 2;
const SHIFT = 4;
const WINDOWS = 8;
/** MOD_NOREPEAT: holding the chord down triggers it once. */
const NO_REPEAT = 0x4000;

const F1 = 0x70;
const NAMED_KEYS: Readonly<Record<string, number>> = { Escape: 0x1b, Space: 0x20 };

/** Converts a chord to the parameters of `RegisterHotKey`; undefined for an unsupported key. */
export function windowsHotKey({ key, control, alt, shift, command }: Accelerator): SystemHotKey | undefined {
  const functionKey = /^F(\d+)$/.exec(key)?.[1];
  const code = functionKey ? F1 + Number(functionKey) - 1 : /^[A-Z\d]$/.test(key) ? key.charCodeAt(0) : NAMED_KEYS[key];
  if (code === undefined) return undefined;
  const modifiers = (control ? CONTROL : 0) | (alt ? ALT : 0) | (shift ? SHIFT : 0) | (command ? WINDOWS : 0);
  return { key: code, modifiers: modifiers | NO_REPEAT };
}
