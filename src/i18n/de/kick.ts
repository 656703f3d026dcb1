import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "Anstoßen",
  "kick.hint": "Hängt er? Diesen Zug stoppen, neu mit dem Computer des Bots verbinden und den Thread neu laden",
  "kick.working": "Wird angestoßen…",
  "kick.reconnected": "Neu verbunden",
  "kick.restarted": "Computer startet neu",
  "kick.failed": "Anstoßen fehlgeschlagen",
} satisfies MessageTable;
