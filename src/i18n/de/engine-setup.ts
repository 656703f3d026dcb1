import type { MessageTable } from "../en";

export const engineSetup = {
  "engineSetup.copyCommand": "Befehl kopieren",
  "engineSetup.copied": "Kopiert",
  "engineSetup.copy": "Kopieren",
  "engineSetup.opened": "Geöffnet",
  "engineSetup.terminal": "Terminal",
  "engineSetup.openedHint": "Das Terminal ist offen. Füge den Befehl ein und drücke Enter.",
  "engineSetup.terminalOpened": "Terminal geöffnet",
  "engineSetup.pasteHint": "Füge den Befehl ein und drücke Enter.",
  "engineSetup.copyOnOpenHint": "Der Befehl wird kopiert, wenn sich das Terminal öffnet.",
  "engineSetup.commandCopied": "Befehl kopiert",
  "engineSetup.openUpdate": "Update im Terminal öffnen",
  "engineSetup.installing": "Wird heruntergeladen und geprüft…",
  "engineSetup.downloadNote": "{mb} MB Download von Google. Orvane Zoravar prüft ihn vor der Verwendung.",
  "engineSetup.startingGoogle": "Anmeldung bei Google wird gestartet…",
  "engineSetup.openGoogleAgain": "Anmeldung bei Google erneut öffnen",
  "engineSetup.signInGoogle": "Mit Google anmelden",
  "engineSetup.antigravitySlow":
    "Antigravity braucht zum Starten bis zu 90 Sekunden. Dein Browser öffnet sich, wenn es so weit ist.",
  "engineSetup.finishedSignIn": "Ich habe mich angemeldet",
  "engineSetup.otherComputer": "Meldest du dich von einem anderen Computer aus an?",
  "engineSetup.otherComputerHint":
    "Wenn Google dich zu einer Seite weiterleitet, die nicht lädt, füge hier die vollständige URL dieser Seite ein.",
  "engineSetup.sending": "Wird gesendet…",
  "engineSetup.sendRedirect": "Weiterleitung an den Server senden",
  "engineSetup.googleNoLink": "Die Anmeldung bei Google hat keinen Link geliefert.",
  "engineSetup.signInTitle": "Bei {name} anmelden",
  "engineSetup.installTitle": "{name} installieren",
  "engineSetup.managedSignIn":
    "Jede Antigravity-Engine hat ihr eigenes Google-Konto. Die sichere Anmeldung schließt du in deinem Browser ab.",
  "engineSetup.terminalSignIn":
    "Schließe die Anmeldung im Terminal ab. Öffne dieses Menü danach wieder, dann prüfen wir erneut.",
  "engineSetup.injectDesc":
    "Installiere den Agenten einmal, dann kannst du ihn mit lokalen Modellen verwenden — ohne Anmeldung in der Cloud.",
  "engineSetup.managedDesc":
    "Orvane Zoravar installiert eine eigene, geprüfte Laufzeit für Antigravity. Sie ist von der Antigravity-App und der agy-CLI getrennt; installiere sie hier und melde dich mit Google an, dann wird diese Modellliste aus deinem Konto aktualisiert.",
  "engineSetup.installDesc":
    "Installiere das Befehlszeilenprogramm einmal. Modelle erscheinen hier, sobald es bereit ist.",
  "engineSetup.installDescSignIn":
    "Installiere das Befehlszeilenprogramm einmal. Modelle erscheinen hier, sobald es bereit ist; eine Anmeldung kann folgen.",
  "engineSetup.notReady": "{name} ist nicht bereit",
  "engineSetup.noReason": "Diese Engine ist hier nicht verfügbar.",
  "engineSetup.openSignIn": "Anmeldung im Terminal öffnen",
  "engineSetup.openInstall": "Installation im Terminal öffnen",
  "engineSetup.noInstaller":
    "Für diese Plattform gibt es keine Installation mit einem Befehl. Folge der Einrichtungsanleitung unten.",
  "engineSetup.serverInstall": "{name} auf diesem Server installieren",
  "engineSetup.serverUpdate": "{name} auf diesem Server aktualisieren",
  "engineSetup.serverInstalling": "Wird auf dem Server installiert. Das kann eine Minute dauern.",
  "engineSetup.serverInstalled": "Installiert. Die Engine wird geprüft.",
  "engineSetup.serverInstallDesc":
    "Orvane Zoravar installiert das Befehlszeilenprogramm auf dem Computer, auf dem es läuft, unter seinem eigenen Benutzer und in seinem eigenen Ordner. Ein Terminal ist nicht nötig; eine Anmeldung kann folgen.",
  "engineSetup.serverUpdateDesc":
    "Orvane Zoravar aktualisiert das Befehlszeilenprogramm auf dem Computer, auf dem es läuft. Ein Terminal ist nicht nötig.",
  "engineSetup.preferTerminal": "Lieber im Terminal?",
  "engineSetup.needsNode": "Installiere zuerst Node.js. Der Befehl verwendet {npm}, das darin enthalten ist.",
  "engineSetup.viewGuide": "Einrichtungsanleitung ansehen",
  "engineSetup.device.description":
    "Verbinde dein ChatGPT-Konto mit Codex auf diesem Server. Melde dich dazu in deinem eigenen Browser an; du brauchst kein Terminal und gibst kein Passwort weiter.",
  "engineSetup.device.start": "ChatGPT verbinden",
  "engineSetup.device.starting": "Dein Anmeldecode wird geholt…",
  "engineSetup.device.enterCode": "Gib diesen Einmalcode auf der Anmeldeseite von OpenAI ein:",
  "engineSetup.device.copyCode": "Anmeldecode kopieren",
  "engineSetup.device.openChatGPT": "Anmeldung bei ChatGPT öffnen",
  "engineSetup.device.waiting": "Wartet, bis du dich angemeldet hast…",
  "engineSetup.device.expires": "Der Code läuft um {time} ab",
  "engineSetup.device.security":
    "Gib nur einen Code ein, den du hier angefordert hast. Damit wird Codex auf dem Server angemeldet und verbraucht die Limits deines Kontos. Dein Passwort bleibt bei OpenAI; die Zugangsdaten bleiben auf diesem Server.",
  "engineSetup.device.enableHint":
    "Die Anmeldung mit Gerätecode muss womöglich erst in den Sicherheitseinstellungen von ChatGPT oder vom Admin deines Workspace eingeschaltet werden.",
  "engineSetup.device.connected": "ChatGPT ist verbunden. Deine Modelle werden aktualisiert.",
  "engineSetup.device.connectedAccount": "ChatGPT ist auf diesem Server verbunden",
  "engineSetup.device.signOut": "Bei ChatGPT abmelden",
  "engineSetup.device.signingOut": "Wird abgemeldet…",
  "engineSetup.device.signOutTitle": "Auf diesem Server bei ChatGPT abmelden?",
  "engineSetup.device.signOutHint":
    "Das entfernt die ChatGPT-Anmeldung, die Codex auf diesem Server speichert. Neue ChatGPT-Aufgaben brauchen ein verbundenes Konto. Stoppe laufende Codex-Aufgaben, bevor du das Konto wechselst; das Abmelden bricht begonnene Arbeit nicht ab.",
  "engineSetup.device.signOutAssigned":
    "{count} Bot(s) verwenden diese Codex-Verbindung. Laufende Aufgaben werden durch das Abmelden nicht abgebrochen.",
  "engineSetup.device.cancel": "Anmeldung abbrechen",
  "engineSetup.device.cancelling": "Wird abgebrochen…",
  "engineSetup.device.cancelled": "Anmeldung abgebrochen. Du kannst einen neuen Code anfordern, wenn du so weit bist.",
  "engineSetup.device.expired": "Dieser Code ist abgelaufen. Fordere einen neuen an, um es erneut zu versuchen.",
  "engineSetup.device.failed":
    "Die Anmeldung konnte nicht abgeschlossen werden. Versuche es erneut oder prüfe, ob Codex auf dem Server richtig installiert ist.",
  "engineSetup.device.invalidChallenge":
    "Codex hat keinen gültigen Anmeldelink und Code von OpenAI geliefert. Brich ab und versuche es erneut.",
  "engineSetup.device.flowEnded":
    "Diese Anmeldesitzung ist nicht mehr verfügbar. Prüfe, ob dieser Browser noch als Eigentümer gekoppelt ist, und fordere dann einen neuen Code an.",
  "engineSetup.claude.description":
    "Melde dich auf diesem Server mit deinem eigenen Claude-Abo bei Claude Code an. Öffne die Anmeldeseite von Anthropic in deinem Browser, melde dich an und füge dann hier den Code ein, den sie dir zeigt. Du brauchst kein Terminal und gibst kein Passwort weiter.",
  "engineSetup.claude.start": "Bei Claude anmelden",
  "engineSetup.claude.starting": "Anmeldung wird vorbereitet…",
  "engineSetup.claude.open": "Anmeldeseite von Claude öffnen",
  "engineSetup.claude.codeLabel": "Füge den Code von dieser Seite ein",
  "engineSetup.claude.finish": "Anmeldung abschließen",
  "engineSetup.claude.finishing": "Claude Code prüft den Code…",
  "engineSetup.claude.security":
    "Füge nur einen Code aus einer Anmeldung ein, die du hier begonnen hast. Er wird einmal an Claude Code auf diesem Server übergeben und nie gespeichert; dein Passwort bleibt bei Anthropic. Die Bots auf diesem Server teilen sich die Nutzungslimits deines Abos.",
  "engineSetup.claude.connected": "Claude ist verbunden. Deine Modelle werden aktualisiert.",
  "engineSetup.claude.connectedAccount": "Claude ist auf diesem Server verbunden",
  "engineSetup.claude.invalidChallenge":
    "Claude Code hat keinen gültigen Anmeldelink von Anthropic geliefert. Brich ab und versuche es erneut.",
} satisfies MessageTable;
