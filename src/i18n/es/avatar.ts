import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "Clásico o Peluche se elige para todos los bots en",
  "avatar.styleNoteLink": "Apariencia",
} satisfies MessageTable;
