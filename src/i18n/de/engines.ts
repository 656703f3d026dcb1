import type { MessageTable } from "../en";

export const engines = {
  "engines.cloud": "Cloud",
  "engines.local": "Lokal",
  "engines.selectBinary": "Gefundenes Programm wählen…",
  "engines.manualPath": "Pfad von Hand eingeben…",
  "engines.detectedAria": "Gefundene CLI für {name}",
  "engines.customAria": "Eigener CLI-Pfad für {name}",
  "engines.testFailed": "Test fehlgeschlagen — {message} Diesen Pfad trotzdem eintragen?",
  "engines.testPassed": "Test bestanden — {version}",
  "engines.editPath": "Pfad bearbeiten",
  "engines.saveAnyway": "Trotzdem speichern",
  "engines.updateClaude": "Claude aktualisieren",
  "engines.updating": "Wird aktualisiert…",
  "engines.reset": "Zurücksetzen",
  "engines.resetting": "Wird zurückgesetzt…",
  "engines.setCli": "CLI festlegen…",
  "engines.claudeUpdated": "Claude aktualisiert — {version}",
  "engines.none": "Noch keine CLI-Engines gefunden.",
  "engines.footer":
    "„CLI festlegen“ richtet eine Engine auf ein bestimmtes Programm aus — eine bestimmte Version, ein Wrapper-Skript oder einen absoluten Pfad. Änderungen werden nur gespeichert, während die gewählte Engine ruht. Andere Engines laufen weiter.",
  "engines.account.add": "Claude-Konto hinzufügen",
  "engines.account.name": "Name des Kontos",
  "engines.account.namePlaceholder": "Privat oder Arbeit",
  "engines.account.advanced": "Erweitert",
  "engines.account.configDir": "Konfigurationsordner von Claude",
  "engines.account.configDirPlaceholder": "Automatischer privater Ordner",
  "engines.account.defaultDir": "Normale Claude-Konfiguration",
  "engines.account.configDirHint":
    "Gib einen absoluten Pfad auf dem Computer an, auf dem Orvane Zoravar läuft, um eine vorhandene Claude-Anmeldung weiterzuverwenden, auch eine aus T3. Lass das Feld beim Hinzufügen eines Kontos leer, um einen eigenen privaten Ordner anzulegen.",
  "engines.account.changeDirHint":
    "Der Ordner lässt sich nicht ändern, solange Bots oder Unterhaltungen dieses Konto verwenden. Um das Konto zu wechseln, füge ein weiteres hinzu und wähle es für den Bot. Vorhandene Zugangsdaten werden nie verschoben oder gelöscht.",
  "engines.account.addHint":
    "Beim Hinzufügen eines Kontos wird seine Konfiguration gespeichert, keine Anmeldung. Melde dich danach mit der Claude-CLI an und wähle dieses Konto in der Modellauswahl jedes Bots.",
  "engines.account.connected": "Claude ist verbunden",
  "engines.account.unknown": "Status des Kontos unbekannt",
  "engines.account.apiKey": "API-Schlüssel des Workspace",
  "engines.account.default": "Standardkonto",
  "engines.account.check": "Konto prüfen",
  "engines.account.manage": "Konto und Anmeldung verwalten",
  "engines.account.signInHint":
    "Führe genau diesen Befehl in einem Terminal auf dem Computer aus, auf dem Orvane Zoravar läuft, schließe die Anmeldung der Claude-CLI ab und klicke dann auf „Konto prüfen“. Wenn du Orvane Zoravar aus der Ferne verwendest, führe ihn auf dem Server aus, nicht auf diesem Gerät.",
  "engines.account.powershell": "Verwende PowerShell für diesen Befehl.",
  "engines.account.remove": "Konto entfernen",
  "engines.account.removeTitle": "{name} entfernen?",
  "engines.account.removeHint":
    "Das entfernt das Konto nur aus Orvane Zoravar. Seine Zugangsdaten und Dateien bleiben auf der Festplatte; du wirst nicht bei Claude abgemeldet.",
  "engines.account.assigned":
    "Wähle für jeden Bot, der dieses Konto verwendet, eine andere Engine, bevor du es entfernst.",
  "engines.account.signOut": "Bei Claude abmelden",
  "engines.account.signingOut": "Wird abgemeldet…",
  "engines.account.signOutTitle": "{name} auf diesem Server abmelden?",
  "engines.account.signOutHint":
    "Das entfernt die Claude-Anmeldung, die für dieses Konto auf dem Server gespeichert ist. Stoppe laufende Claude-Aufgaben, bevor du das Konto wechselst. Wer als Eigentümer Zugriff hat, kann dann ein anderes Claude-Abo verbinden.",
  "engines.account.signOutAssigned":
    "{count} Bot(s) verwenden dieses Konto. Laufende Aufgaben werden durch das Abmelden nicht abgebrochen; neue brauchen eine funktionierende Verbindung zu Claude.",
  "engines.library.custom": "Eigenes Modell mitbringen",
  "engines.library.manage": "Verwalten",
  "engines.library.setup": "Einrichten",
  "engines.library.count": "{count} Engines",
  "engines.library.countOne": "1 Engine",
  "engines.library.refresh": "Erneut prüfen",
  "engines.library.advanced": "CLI-Pfad und Updates",
  "engines.library.later": "Später einrichten",
  "engines.library.intro":
    "Verbinde die KI-Tools, mit denen deine Bots laufen. Konten, Einrichtung und Updates — alles an einem Ort.",
  "engines.icon.label": "Anbietersymbol",
  "engines.icon.selectAria": "Anbietersymbol für {name}",
  "engines.icon.default": "Standardsymbol",
  "engines.icon.custom": "Eigenes Bild",
  "engines.icon.saving": "Anbietersymbol wird gespeichert",
  "engines.icon.reset": "Zurücksetzen",
  "engines.icon.help":
    "Wähle einen Anbieter oder lade ein quadratisches Bild als PNG, JPEG oder WebP mit höchstens 128 KB hoch. Das ändert nur diese eine Engine.",
  "engines.icon.uploadAria": "Eigenes Anbietersymbol für {name} hochladen",
  "engines.icon.decodeError": "Orvane Zoravar konnte dieses Bild nicht lesen.",
  "engines.icon.formatError": "Lade ein Bild als PNG, JPEG oder WebP hoch.",
  "engines.icon.sizeError": "Anbietersymbole dürfen höchstens 128 KB groß sein.",
  "engines.icon.invalidError":
    "Lade ein vollständiges Bild als PNG, JPEG oder WebP mit höchstens 128 KB und {dimension} × {dimension} Pixeln hoch.",
  "engines.icon.dimensionError": "Anbietersymbole dürfen höchstens {dimension} × {dimension} Pixel haben.",
} satisfies MessageTable;
