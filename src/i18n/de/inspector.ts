import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "Ansichten des Inspektors",
  "inspector.run.title": "Ausführungsprotokoll",
  "inspector.run.hint":
    "Aufgezeichnete Aktivität dieser Unterhaltung. Befehle können gekürzt sein; „Ereignisse“ und „Roh“ enthalten die aufgezeichneten technischen Details.",
  "inspector.run.copy": "Geschwärztes Ausführungsprotokoll kopieren",
  "inspector.run.copied":
    "Kopiert. Prüfe das Protokoll, bevor du es teilst; das Schwärzen erfasst vielleicht nicht jedes Geheimnis.",
  "inspector.run.copyFailed":
    "Das Protokoll konnte nicht kopiert werden. Markiere den Text, um ihn von Hand zu kopieren.",
  "inspector.run.recent": "Die letzten {count} Einträge.",
  "inspector.run.empty": "Noch keine aufgezeichnete Aktivität in dieser Unterhaltung.",
  "inspector.run.running": "Läuft",
  "inspector.run.complete": "Abgeschlossen",
  "inspector.run.failed": "Fehlgeschlagen",
  "inspector.run.observed": "Aufgezeichnet",
  "inspector.run.userInput": "Eingabe von dir",
  "inspector.run.screen": "Bildschirm betrachtet",
  "inspector.run.response": "Antwort aufgezeichnet",
} satisfies MessageTable;
