import type { MessageTable } from "../en";

export const backup = {
  "backup.scope":
    "Ein passwortgeschütztes Backup dieses Workspace: Bots, Unterhaltungen, Anweisungen, lokale Dateien und nicht geheime Einstellungen. Entwürfe und Einstellungen aus diesem Browser sind enthalten.",
  "backup.excluded":
    "Gespeicherte Zugangsdaten und Verbindungen sind nicht enthalten: Verbinde deine Konten auf dem anderen Computer neu. Zugangsdaten, die dort schon liegen, bleiben unverändert. Auch Anmeldungen externer Befehlszeilenprogramme und die Festplatten entfernter virtueller Computer sind nicht enthalten.",
  "backup.privacy":
    "Chats, Entwürfe und deine Dateien werden nicht automatisch geschwärzt und können eingefügte Geheimnisse enthalten. Halte dieses Backup unter Verschluss und bewahre das Passwort sicher auf; es lässt sich nicht wiederherstellen.",
  "backup.export": "Vollständiges Backup exportieren",
  "backup.passwordHint":
    "Verwende ein Passwort mit mindestens 12 Zeichen. Du brauchst es, um dieses Backup zu importieren.",
  "backup.exportPassword": "Backup-Passwort",
  "backup.confirmPassword": "Backup-Passwort bestätigen",
  "backup.exporting": "Verschlüsseltes Backup wird erstellt…",
  "backup.downloadAgain": "{filename} herunterladen",
  "backup.import": "Backup importieren",
  "backup.importHint":
    "Wähle eine verschlüsselte .vymbackup-Datei und prüfe sie, bevor etwas geändert wird. Backups fassen bis zu 10 GB an Workspace-Daten. Ältere Team-Backups und Vorlagen zum Teilen kannst du weiterhin unter „Rezepte“ importieren.",
  "backup.file": "Backup-Datei",
  "backup.importPassword": "Passwort für dieses Backup",
  "backup.validate": "Backup prüfen",
  "backup.validating": "Backup wird geprüft…",
  "backup.preview": "Geprüftes Backup",
  "backup.date": "Erstellt",
  "backup.version": "App-Version",
  "backup.bots": "Bots",
  "backup.groups": "Gruppen",
  "backup.threads": "Threads",
  "backup.messages": "Nachrichten",
  "backup.files": "Dateien",
  "backup.bytes": "Bytes unkomprimiert",
  "backup.exclusions": "Nicht enthalten",
  "backup.replaceWarning":
    "Das ersetzt den aktuellen Workspace; es wird nichts zusammengeführt. Vorher wird ein wiederherstellbares Sicherheits-Backup des aktuellen Workspace angelegt. Ein Neustart ist nötig.",
  "backup.trustWarning":
    "Stelle nur Backups wieder her, denen du vertraust: Auch Anweisungen, Skills und Berechtigungen der Bots werden wiederhergestellt. Verbinde Konten bei Bedarf neu. Routinen, Webhooks und geplante Anrufe sind danach pausiert; angefangene Arbeit wird nicht fortgesetzt.",
  "backup.confirmReplace": "Gib REPLACE zur Bestätigung ein",
  "backup.replace": "Workspace ersetzen",
  "backup.restoring": "Ersetzung wird vorbereitet…",
  "backup.restart":
    "Das Backup kann wiederhergestellt werden. Beende Orvane Zoravar vollständig und öffne es wieder, um den Vorgang abzuschließen. Starte bei einem selbst gehosteten Server den Serverprozess neu und lade dann diesen Browser neu. Es genügt nicht, dieses Fenster zu schließen.",
  "backup.recovering": "Gespeicherte Entwürfe und Einstellungen dieses Browsers werden wiederhergestellt…",
  "backup.skipDrafts": "Weiter, ohne Entwürfe wiederherzustellen",
  "backup.skipDraftsHint":
    "Behält die aktuellen Entwürfe und Einstellungen dieses Browsers. Die Wiederherstellung des Workspace wird dadurch nicht rückgängig gemacht.",
  "backup.serverBusy": "Ein anderer Backup-Vorgang für den Workspace läuft bereits.",
  "backup.checkStatus": "Verfügbarkeit von Backups wird geprüft…",
} satisfies MessageTable;
