import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "Gerade braucht dich niemand. Deine Bots sind dran.",
  "needsYou.approvals": "Freigaben",
  "needsYou.denyAria": "Ablehnen: {title}",
  "needsYou.allowAria": "Erlauben: {title}",
  "needsYou.failedRuns": "Routinen, die nicht gelaufen sind",
  "needsYou.missed": "Zeitpunkt verpasst",
  "needsYou.failed": "Fehlgeschlagen",
  "needsYou.waiting": "Wartet auf deine Antwort",
} satisfies MessageTable;
