import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "Rien ne vous attend. Vos bots s’en occupent.",
  "needsYou.approvals": "Autorisations",
  "needsYou.denyAria": "Refuser : {title}",
  "needsYou.allowAria": "Autoriser : {title}",
  "needsYou.failedRuns": "Routines qui n’ont pas abouti",
  "needsYou.missed": "Heure prévue manquée",
  "needsYou.failed": "Échec",
  "needsYou.waiting": "En attente de votre réponse",
} satisfies MessageTable;
