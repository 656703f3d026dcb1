import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "Umbenennen",
  "rename.named": "{name} umbenennen",
  "rename.agent": "Agent umbenennen",
  "rename.doubleClick": "Doppelklicken zum Umbenennen",
  "rename.cancelHint": "Abbrechen (Esc) — alten Namen behalten",
} satisfies MessageTable;
