import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Lass erst diesen Zug zu Ende gehen",
  "ruleNote.undoHint": "Den Bot bitten, das wieder so einzurichten wie vorher",
  "ruleNote.undoSent": "Rücknahme angefragt",
  "ruleNote.refused": "Du hast abgelehnt, deshalb hat {name} hier aufgehört",
  "ruleNote.blocked": "Durch deine Regeln blockiert: {action} — {name} hat hier aufgehört",
  "ruleNote.carryOn": "Sende eine Nachricht, um anders weiterzumachen.",
  "ruleNote.modelGone": "{model} konnte hier nicht laufen, deshalb nutzt dieser Thread wieder das Modell von {name}",
  "ruleNote.sendAgain": "Sende deine Nachricht noch einmal, um weiterzumachen.",
  "ruleNote.action.delete": "Etwas löschen",
  "ruleNote.action.send": "Etwas senden",
  "ruleNote.action.run": "Einen Befehl ausführen",
  "ruleNote.action.computer": "Deinen Computer verwenden",
  "ruleNote.action.self": "Die eigene Einrichtung ändern",
  "ruleNote.action.edit": "Eine Datei ändern",
  "ruleNote.action.web": "Eine Webseite öffnen",
} satisfies MessageTable;
