import { awaitReply, type XDisplay } from "@shared/linux/x-display";
import type { KeyEvent } from "x11";
import type { Accelerator } from "../accelerator";

const SHIFT = 1;
const CAPS_LOCK = 2;
const CONTROL = 4;
const ALT = 8;
const NUM_LOCK = 16;
const SUPER = 64;
const ASYNCHRONOUS = 1;

/** X grabs match exact modifiers, so a chord needs one grab for each state of Caps Lock and Num Lock. */
const LOCK_STATES = [0, CAPS_LOCK, NUM_LOCK, CAPS_LOCK | NUM_LOCK];

const NAMED_KEYSYMS: Readonly<Record<string, number>> = { Escape: 0xff1b, Space: 0x20 };
const F1_KEYSYM = 0xffbe;

/** Key codes by position on a US keyboard, for layouts without Latin letters. */
const ROWS = [
  { firstCode: 10, keys: "1234567890" },
  { firstCode: 24, keys: "QWERTYUIOP" },
  { firstCode: 38, keys: "ASDFGHJKL" },
  { firstCode: 52, keys: "ZXCVBNM" },
];

/**
 * Registers a system-wide hot key. Resolves to the function that releases it, or to undefined if another program has
 * registered it.
 */
export async function grabHotKey(
  display: XDisplay,
  accelerator: Accelerator,
  pressed: () => void,
): Promise<(() => void) | undefined> {
  const { client, root } = display;
  const keycode = await keycodeOf(display, accelerator.key);
  if (keycode === undefined) return undefined;
  const modifiers = modifiersOf(accelerator);
  const release = () => {
    client.off("event", listen);
    for (const locks of LOCK_STATES) client.UngrabKey(root, keycode, modifiers | locks);
  };
  const listen = (event: KeyEvent) => {
    const held = event.buttons & (SHIFT | CONTROL | ALT | SUPER);
    if (event.name === "KeyPress" && event.keycode === keycode && held === modifiers) pressed();
  };
  client.on("event", listen);
  const grabs = LOCK_STATES.map((locks) =>
    awaitReply((take) => client.GrabKey(root, 0, modifiers | locks, keycode, ASYNCHRONOUS, ASYNCHRONOUS, take)),
  );
  const isHeldElsewhere = (await Promise.allSettled(grabs)).some(({ status }) => status === "rejected");
  if (!isHeldElsewhere) return release;
  release();
  return undefined;
}

function modifiersOf({ control, alt, shift, command }: Accelerator): number {
  return (control ? CONTROL : 0) | (alt ? ALT : 0) | (shift ? SHIFT : 0) | (command ? SUPER : 0);
}

async function keycodeOf({ client, keycodes }: XDisplay, key: string): Promise<number | undefined> {
  const keysyms = await awaitReply<readonly (readonly number[])[]>((take) =>
    client.GetKeyboardMapping(keycodes.first, keycodes.count, take),
  );
  const wanted = keysymOf(key);
  const index = keysyms.findIndex((row) => row.includes(wanted));
  if (index >= 0) return keycodes.first + index;
  const row = ROWS.find(({ keys }) => keys.includes(key));
  return row && row.firstCode + row.keys.indexOf(key);
}

function keysymOf(key: string): number {
  const functionKey = /^F(\d+)$/.exec(key)?.[1];
  if (functionKey) return F1_KEYSYM + Number(functionKey) - 1;
  return NAMED_KEYSYMS[key] ?? key.toLowerCase().charCodeAt(0);
}
