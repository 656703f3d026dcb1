import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} möchte verwenden:",
  "computerAsk.title": "{name} möchte {what}",
  "computerAsk.what.files": "deine Dateien verwenden",
  "computerAsk.what.command": "„{commands}“ ausführen",
  "computerAsk.what.commands": "Befehle ausführen",
  "computerAsk.what.screen": "deinen Bildschirm, deine Maus und deine Tastatur verwenden",
  "computerAsk.what.other": "„{capability}“ verwenden",
  "computerAsk.hint":
    "Auf diesem Computer. „Erlauben“ teilt es in diesem Thread mit Orvane; du kannst jederzeit „Stoppen“ drücken.",
  "computerAsk.allow": "Erlauben",
  "computerAsk.allowing": "Wird erlaubt…",
  "computerAsk.deny": "Ablehnen",
} satisfies MessageTable;
