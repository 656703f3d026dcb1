import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · activité",
  "activity.show": "Afficher l’activité",
  "activity.close": "Fermer l’activité",
  "activity.empty": "Rien pour l’instant. Les étapes s’affichent ici en direct pendant que le bot travaille.",
} satisfies MessageTable;
