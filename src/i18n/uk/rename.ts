import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "Перейменувати",
  "rename.named": "Перейменувати {name}",
  "rename.agent": "Перейменувати агента",
  "rename.doubleClick": "Двічі клацніть, щоб перейменувати",
  "rename.cancelHint": "Скасувати (Esc) — залишити стару назву",
} satisfies MessageTable;
