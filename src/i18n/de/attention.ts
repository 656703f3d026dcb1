import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "Aktive Threads",
  "attention.empty": "Keine aktiven Threads",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "Anheften",
  "attention.unpin": "Lösen",
} satisfies MessageTable;
