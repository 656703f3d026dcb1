import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "Erneut prüfen",
  "common.checking": "Prüfe…",
  "common.save": "Speichern",
  "common.cancel": "Abbrechen",
  "common.close": "Schließen",
  "common.add": "Hinzufügen",
  "common.delete": "Löschen",
  "common.undo": "Rückgängig",
  "common.tryAgain": "Erneut versuchen",
  "common.copyFailed": "Kopieren nicht möglich. Erlaube den Zugriff auf die Zwischenablage und versuche es erneut.",
  "common.dismiss": "Ausblenden",
  "common.refresh": "Aktualisieren",
  "common.refreshFailed": "Aktualisieren fehlgeschlagen: {reason}",
} satisfies MessageTable;
