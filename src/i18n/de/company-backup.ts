import type { MessageTable } from "../en";

export const companyBackup = {
  "companyBackup.title": "Cloud-Backups der Firma",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "Deine Snapshots sind nur über dein angemeldetes Firmenkonto verfügbar, auf allen deinen verbundenen Computern. Andere Mitglieder können sie nicht wiederherstellen. Automatische Backups sind aus, solange du sie nicht einschaltest.",
  "companyBackup.managedEncryption":
    "Kein Backup-Passwort nötig. Archive bleiben verschlüsselt, und der Backup-Dienst schützt die Schlüssel. Der Dienst verwaltet die Verschlüsselung; sie ist keine Ende-zu-Ende-Verschlüsselung.",
  "companyBackup.managedUploadWarning":
    "Eine verschlüsselte Kopie DIESES aktuellen Workspace in dein Konto bei {organization} ({email}) hochladen? Sie kann private Unterhaltungen und Dateien enthalten. Fahre nur fort, wenn dieser Workspace dort gespeichert werden soll.",
  "companyBackup.managedPrivacy":
    "Chats, Entwürfe und deine Dateien werden nicht automatisch geschwärzt und können eingefügte Geheimnisse enthalten. Sichere nur Daten, die bei diesem Dienst gespeichert werden sollen.",
  "companyBackup.daily": "Tägliche Backups",
  "companyBackup.enableSchedule": "Tägliche Backups einschalten",
  "companyBackup.scheduleHelp":
    "Einmal am Tag, solange das Fenster dieser App offen ist. Arbeitet der Workspace gerade, wird gewartet; verpasste Tage werden nicht nachgeholt.",
  "companyBackup.scheduleWarning":
    "Lädt automatisch eine verschlüsselte Kopie DIESES aktuellen Workspace in dein Konto bei {organization} ({email}) hoch, zum ersten Mal in 24 Stunden. Das schließt künftige Änderungen ein und kann private Unterhaltungen und Dateien enthalten. Ein eigener Workspace für die Arbeit entsteht dabei nicht.",
  "companyBackup.schedulePassword": "Passwort für tägliche Backups",
  "companyBackup.included": "Was ist enthalten, was nicht?",
  "companyBackup.scheduleConsent":
    "Ich möchte, dass dieser Workspace jeden Tag in diesem Firmenkonto gesichert wird, auch künftige private Daten, die er enthalten kann.",
  "companyBackup.scheduleFailed":
    "Die Einstellung für tägliche Backups konnte nicht gespeichert werden. Entsperre den Schlüsselbund deines Systems, prüfe die Verbindung zur Firma und versuche es erneut.",
  "companyBackup.nextBackup": "Nächster Versuch: {date}",
  "companyBackup.lastScheduledBackup": "Letztes geplantes Backup: {date}",
  "companyBackup.create": "Diesen Workspace sichern",
  "companyBackup.restore": "Dieses Backup wiederherstellen",
  "companyBackup.delete": "Cloud-Backup löschen",
  "companyBackup.refresh": "Cloud-Backups aktualisieren",
  "companyBackup.cancel": "Abbrechen",
  "companyBackup.cancelTransfer": "Übertragung abbrechen",
  "companyBackup.loading": "Deine Cloud-Backups werden geladen…",
  "companyBackup.working": "Dein Cloud-Backup wird bearbeitet…",
  "companyBackup.loadFailed":
    "Die Cloud-Backups konnten nicht geladen werden. Prüfe die Verbindung zur Firma und aktualisiere dann.",
  "companyBackup.actionFailed":
    "Dieser Backup-Vorgang konnte nicht abgeschlossen werden. Prüfe das Passwort, den freien Speicherplatz und die Verbindung zur Firma, bevor du es erneut versuchst.",
  "companyBackup.restoreFailed":
    "Die Ersetzung konnte nicht bestätigt werden. Prüfe den Status des lokalen Backups, bevor du es erneut versuchst; ist eine Ersetzung schon vorbereitet, beende die App vollständig und öffne sie wieder.",
  "companyBackup.quota":
    "{used} von {total} belegt oder reserviert · Aufbewahrte Snapshots nach einem erfolgreichen Backup: höchstens {count}.",
  "companyBackup.pending":
    "Noch nicht fertige Uploads oder Bereinigungen: {count}. Nur abgeschlossene, geprüfte Snapshots lassen sich wiederherstellen.",
  "companyBackup.empty": "Noch keine abgeschlossenen Cloud-Backups.",
  "companyBackup.unknownDate": "Datum nicht verfügbar",
  "companyBackup.uploadWarning":
    "Eine verschlüsselte Kopie dieses Workspace in dein Konto bei {organization} ({email}) hochladen? Sie kann private Unterhaltungen und Dateien enthalten.",
  "companyBackup.previewHelp":
    "Lade dieses verschlüsselte Backup zuerst herunter, prüfe es und sieh dir die Vorschau an. Dein aktueller Workspace wird erst ersetzt, wenn du die Vorschau geprüft und REPLACE eingegeben hast.",
  "companyBackup.deleteWarning":
    "Löscht dauerhaft nur das oben gezeigte Cloud-Archiv. Dein aktueller Workspace und andere Snapshots bleiben unverändert. Diese Cloud-Kopie lässt sich nicht wiederherstellen.",
  "companyBackup.confirmDelete": "Gib DELETE zur Bestätigung ein",
  "companyBackup.progress": "Fortschritt der Backup-Übertragung",
  "companyBackup.transferred": "{done} von {total}",
  "companyBackup.scheduleStatus.off": "Aus — keine geplanten Uploads.",
  "companyBackup.scheduleStatus.waiting": "An — wartet auf das nächste Backup.",
  "companyBackup.scheduleStatus.running": "Das verschlüsselte Backup von heute wird erstellt…",
  "companyBackup.scheduleStatus.paused": "Wartet, bis der lokale Workspace und die Verbindung zur Firma bereit sind.",
  "companyBackup.scheduleStatus.error":
    "Der letzte Versuch wurde nicht abgeschlossen. Deine vorhandenen Backups sind unverändert.",
  "companyBackup.phase.exporting": "Verschlüsseltes Backup wird erstellt…",
  "companyBackup.phase.reading": "Verschlüsseltes Backup wird geprüft…",
  "companyBackup.phase.uploading": "Verschlüsseltes Backup wird hochgeladen…",
  "companyBackup.phase.completing": "Cloud-Backup wird abgeschlossen…",
  "companyBackup.phase.downloading": "Verschlüsseltes Backup wird heruntergeladen…",
  "companyBackup.phase.validating": "Heruntergeladenes Backup wird geprüft…",
  "companyBackup.phase.preparing": "Backup-Vorschau wird vorbereitet…",
  "companyBackup.phase.ready": "Backup-Übertragung abgeschlossen.",
} satisfies MessageTable;
