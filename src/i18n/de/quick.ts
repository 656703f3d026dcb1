import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "Unterhaltung wechseln",
  "quick.placeholder": "Zu einem Bot oder Team springen…",
  "quick.none": "Keine passende Unterhaltung.",
  "quick.empty": "Noch keine Nachrichten",
  "quick.you": "Du",
  "quick.hint": "↑↓←→ zum Bewegen · Eingabe zum Öffnen · Esc zum Schließen",
} satisfies MessageTable;
