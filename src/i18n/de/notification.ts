import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} ist fertig",
  "notification.question": "{name} hat eine Frage",
  "notification.failed": "Fehler bei {name}",
  "notification.stopped": "{name} wurde gestoppt",
  "notification.steered": "{name} hat von einem anderen Gerät eine Anweisung bekommen",
} satisfies MessageTable;
