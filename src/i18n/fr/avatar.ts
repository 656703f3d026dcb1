import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "Le style Classique ou Peluche s’applique à tous les bots dans",
  "avatar.styleNoteLink": "Apparence",
} satisfies MessageTable;
