import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} quiere usar",
  "computerAsk.title": "{name} quiere: {what}",
  "computerAsk.hint":
    "En este equipo. Permitir lo comparte con Orvane para este hilo; puedes pulsar Detener en cualquier momento.",
  "computerAsk.allow": "Permitir",
  "computerAsk.allowing": "Permitiendo…",
  "computerAsk.deny": "Denegar",
} satisfies MessageTable;
