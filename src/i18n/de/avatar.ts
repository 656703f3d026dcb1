import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "Klassisch oder Plüsch legst du für alle Bots hier fest:",
  "avatar.styleNoteLink": "Darstellung",
} satisfies MessageTable;
