import { parseAccelerator } from "./accelerator";
import type { KeyPress } from "./devtools-protocol";

/** Editing commands by key. On macOS the browser does not derive them from simulated key events. */
const EDITING_COMMANDS: Readonly<Record<string, string>> = {
  Z: "undo",
  "Shift+Z": "redo",
  X: "cut",
  C: "copy",
  V: "paste",
  A: "selectAll",
};

/** Returns the DevTools key events that press and release a letter with its modifiers. */
export function keyPressEvents(accelerator: string, platform: string = process.platform): readonly KeyPress[] {
  const { control, alt, shift, command, key } = parseAccelerator(accelerator, platform);
  const modifiers = (alt ? 1 : 0) + (control ? 2 : 0) + (command ? 4 : 0) + (shift ? 8 : 0);
  const event = {
    modifiers,
    key: shift ? key : key.toLowerCase(),
    code: `Key${key}`,
    windowsVirtualKeyCode: key.charCodeAt(0),
  };
  const editing = platform === "darwin" ? EDITING_COMMANDS[shift ? `Shift+${key}` : key] : undefined;
  return [
    { type: "rawKeyDown", ...event, ...(editing && { commands: [editing] }) },
    { type: "keyUp", ...event },
  ];
}
