import type { MessageTable } from "../en";

export const workspaces = {
  "workspaces.title": "Kunden-Workspaces",
  "workspaces.subtitle":
    "Jeder Workspace auf diesem Server ist ein eigenes Konto mit eigenem Dienst, eigenen Daten und eigener Anmeldeliste unter einer eigenen Adresse. Erstelle einen, bestimme, wer sich anmelden darf, halte ihn an oder entferne ihn, und aktualisiere alle auf einmal.",
  "workspaces.empty": "Noch keine Workspaces auf {domain}.",
  "workspaces.colWorkspace": "Workspace",
  "workspaces.colState": "Status",
  "workspaces.colMonth": "Dieser Monat",
  "workspaces.running": "Läuft",
  "workspaces.suspended": "Angehalten",
  "workspaces.provisioning": "Wird eingerichtet",
  "workspaces.error": "Muss wiederhergestellt werden",
  "workspaces.retained": "Daten aufbewahrt",
  "workspaces.recoveryHint":
    "Wende dich an den Betreiber des Servers, um diesen Workspace zu prüfen oder wiederherzustellen.",
  "workspaces.turns": "Züge in diesem Monat: {turns}",
  "workspaces.users": "Nutzer",
  "workspaces.suspend": "Anhalten",
  "workspaces.resume": "Fortsetzen",
  "workspaces.delete": "Löschen",
  "workspaces.refresh": "Aktualisieren",
  "workspaces.new": "Neuer Workspace",
  "workspaces.upgradeAll": "Alle auf die neue Version bringen",
  "workspaces.upgraded": "Alle laufenden Workspaces wurden mit der neuen Version neu gestartet.",
  "workspaces.working": "Einen Moment…",
  "workspaces.name": "Name",
  "workspaces.adminEmail": "E-Mail-Adresse des Admins",
  "workspaces.members": "Mitglieder (optional)",
  "workspaces.cap": "Monatliches Ausgabenlimit (USD, optional)",
  "workspaces.anthropicKey": "Anthropic-API-Schlüssel für diesen Workspace (optional)",
  "workspaces.createHint":
    "Aus dem Namen wird die Adresse. Der Admin meldet sich mit einem Code an, den er per E-Mail bekommt; Mitglieder bekommen Chat und Freigaben. Mit einem Schlüssel hier laufen die Claude-Bots des Workspace, und er wird nie wieder angezeigt.",
  "workspaces.create": "Workspace erstellen",
  "workspaces.creating": "Wird erstellt… das dauert etwa eine Minute.",
  "workspaces.usersTitle": "Wer sich bei {slug} anmelden darf",
  "workspaces.email": "E-Mail-Adresse oder @domain",
  "workspaces.chatOnly": "nur Chat und Freigaben",
  "workspaces.addUser": "Hinzufügen",
  "workspaces.removeUser": "Entfernen",
  "workspaces.deleteTitle": "{slug} löschen?",
  "workspaces.deleteHint":
    "Das stoppt den Workspace, entfernt seine Adresse und sein Konto und löscht seine Daten. Das lässt sich nicht rückgängig machen.",
  "workspaces.deleteKeepHint":
    "Das stoppt den Workspace und entfernt seine Adresse und sein Konto. Sein Datenordner bleibt auf dem Server erhalten.",
  "workspaces.keepData": "Datenordner behalten",
} satisfies MessageTable;
