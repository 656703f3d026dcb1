import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} quiere usar",
  "computerAsk.title": "{name} quiere {what}",
  "computerAsk.what.files": "usar tus archivos",
  "computerAsk.what.command": "ejecutar «{commands}»",
  "computerAsk.what.commands": "ejecutar comandos",
  "computerAsk.what.screen": "usar tu pantalla, tu ratón y tu teclado",
  "computerAsk.what.other": "usar «{capability}»",
  "computerAsk.hint":
    "En este equipo. Permitir lo comparte con Orvane para este hilo; puedes pulsar Detener en cualquier momento.",
  "computerAsk.allow": "Permitir",
  "computerAsk.allowing": "Permitiendo…",
  "computerAsk.deny": "Denegar",
} satisfies MessageTable;
