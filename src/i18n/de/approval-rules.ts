import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "Was deine Freigabe braucht",
  "approvalRules.subtitle":
    "Wähle nach Art der Aktion. „Standard“ folgt der Freigabestufe; bei Auto fragt {name} trotzdem nach, bevor etwas gesendet oder gelöscht wird.",
  "approvalRules.defaultHint": "Die Freigabestufe entscheidet: {choice}",
  "approvalRules.default": "Standard · {choice}",
  "approvalRules.choice.ask": "Fragen",
  "approvalRules.choice.allow": "Erlauben",
  "approvalRules.choice.block": "Blockieren",
  "approvalRules.kind.send": "Senden oder posten",
  "approvalRules.kind.delete": "Löschen",
  "approvalRules.kind.edit": "Dateien ändern",
  "approvalRules.kind.run": "Befehle ausführen",
  "approvalRules.kind.web": "Im Web lesen",
  "approvalRules.kind.computer": "Diesen PC verwenden",
  "approvalRules.kind.self": "Eigene Einrichtung ändern",
  "approvalRules.kind.other": "Alles andere",
  "approvalRules.kind.send.detail": "E-Mails, Nachrichten, Beiträge, Einladungen",
  "approvalRules.kind.delete.detail": "Dateien, Datensätze oder Nachrichten entfernen",
  "approvalRules.kind.edit.detail": "Dateien auf dem eigenen Computer schreiben und bearbeiten",
  "approvalRules.kind.run.detail": "Programme und Skripte auf dem eigenen Computer",
  "approvalRules.kind.web.detail": "Seiten abrufen und suchen",
  "approvalRules.kind.computer.detail": "Dein Bildschirm, deine Dateien und Apps",
  "approvalRules.kind.self.detail": "Routinen, Skills, Profil und Modell des Bots",
  "approvalRules.kind.other.detail": "Alles, was zu nichts davon passt",
} satisfies MessageTable;
