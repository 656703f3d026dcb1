import type { Accelerator } from "../accelerator";
import type { SystemHotKey } from "../desktop-helper";

const COMMAND = 0x100;
const SHIFT = 0x200;
const OPTION = 0x800;
const CONTROL = 0x1000;

/** Characters by macOS key code, which is a position on a US keyboard. A dot marks a code of another key. */
const CODES = "ASDFHGZXCV.BQWERYT123465.97.80.OU.IP.LJ.K....NM";
const NAMED_KEYS: Readonly<Record<string, number>> = {
  Space: 49,
  Escape: 53,
  ...Object.fromEntries(
    [122, 120, 99, 118, 96, 97, 98, 100, 101, 109, 103, 111].map((code, at) => [`F${at + 1}`, code]),
  ),
};

/** Converts a chord to the parameters of `RegisterEventHotKey`; undefined for an unsupported key. */
export function macHotKey({ key, control, alt, shift, command }: Accelerator): SystemHotKey | undefined {
  const code = /^[A-Z\d]$/.test(key) ? CODES.indexOf(key) : NAMED_KEYS[key];
  if (code === undefined) return undefined;
  const modifiers = (control ? CONTROL : 0) | (alt ? OPTION : 0) | (shift ? SHIFT : 0) | (command ? COMMAND : 0);
  return { key: code, modifiers };
}
