import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "Changer de conversation",
  "quick.placeholder": "Aller à un bot ou à une équipe…",
  "quick.none": "Aucune conversation ne correspond.",
  "quick.empty": "Pas encore de messages",
  "quick.you": "Vous",
  "quick.hint": "↑↓←→ pour se déplacer · Entrée pour ouvrir · Échap pour fermer",
} satisfies MessageTable;
