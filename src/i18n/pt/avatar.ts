import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "Clássico ou Pelúcia é definido para todos os bots em",
  "avatar.styleNoteLink": "Aparência",
} satisfies MessageTable;
