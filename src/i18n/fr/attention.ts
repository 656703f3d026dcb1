import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "Fils actifs",
  "attention.empty": "Aucun fil actif",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "Épingler",
  "attention.unpin": "Désépingler",
} satisfies MessageTable;
