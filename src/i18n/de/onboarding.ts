import type { MessageTable } from "../en";

export const onboarding = {
  "onboarding.welcome": "Willkommen bei {app}",
  "onboarding.intro":
    "Bots, die echte Arbeit erledigen, auf ihrem eigenen Computer. Wie sollen deine Bots dich nennen?",
  "onboarding.name": "Dein Name",
  "onboarding.continue": "Weiter",
  "onboarding.maybeLater": "Vielleicht später",
  "onboarding.skip": "Erst mal überspringen",
  "onboarding.skipTour": "Tour überspringen",
  "onboarding.back": "Zurück",
  "onboarding.progress": "Schritt {current} von {total}",
  "onboarding.dialog": "Willkommenstour",
  "onboarding.profile.error":
    "Deine Angaben konnten nicht gespeichert werden. Versuche es erneut oder wähle „Vielleicht später“.",
  "onboarding.engines.error": "Deine KI-Verbindungen konnten nicht geprüft werden. Versuche es erneut.",
  "onboarding.engines.title": "Deine Engines",
  "onboarding.engines.intro":
    "Bots laufen mit KI-Tools, die auf diesem Computer installiert sind — das haben wir gefunden.",
  "onboarding.engines.ready": "Bereit",
  "onboarding.engines.needsSetup": "Muss eingerichtet werden",
  "onboarding.engines.readyCount": "{count} bereit",
  "onboarding.engines.setupCount": "{count} einzurichten",
  "onboarding.engines.allReady": "Alles ist bereit. Deine Bots können sofort loslegen.",
  "onboarding.tour.error":
    "Dein Fortschritt konnte nicht gespeichert werden. Versuche es erneut oder überspringe die Tour.",
  "onboarding.tour.progress": "Schritt {current} von {total}",
  "onboarding.tour.skip": "Tour überspringen",
  "onboarding.tour.finish": "Fertig",
  "onboarding.tour.next": "Weiter",
  "onboarding.tour.composer":
    "Hier sprichst du mit deinen Bots. Schreib einfach etwas und drück die Eingabetaste. Hinter jedem Chat steht ein echter Agent auf seinem eigenen Computer.",
  "onboarding.tour.composerTouch":
    "Hier sprichst du mit deinen Bots. Schreib einfach etwas und tippe auf den Pfeil. Hinter jedem Chat steht ein echter Agent auf seinem eigenen Computer.",
  "onboarding.tour.model":
    "Jeder Bot hat sein eigenes Gehirn. Hier siehst du das Modell; klicke darauf, um es zu wechseln, auch mitten in der Unterhaltung.",
  "onboarding.tour.computer":
    "Bots haben Hände. Diese Taste öffnet den Computer-Bereich, in dem du dem Bot beim Arbeiten zusiehst. Öffnen wir ihn.",
  "onboarding.tour.computer-browser":
    "Der Workspace des Bots. Wechsle hier zwischen seinem Desktop und seinem eigenen Browser; im Browser liest er im Web und füllt Formulare für dich aus.",
  "onboarding.tour.tools":
    "Das Werkzeugmenü. Dahinter findest du verbundene Apps und Automatisierungen. Öffnen wir es.",
  "onboarding.tour.apps": "Verbundene Apps. Gmail, Slack, GitHub, Notion und Hunderte mehr. Sehen wir sie uns an.",
  "onboarding.tour.apps-panel":
    "Der Marktplatz. Melde dich einmal bei einer App an, und dein Bot kann sie als Tool verwenden. Wir schließen ihn und gehen weiter.",
  "onboarding.tour.automations":
    "Automatisierungen. Bots, die nach Zeitplan laufen oder wenn ein Webhook sie aufruft. Öffnen wir sie.",
  "onboarding.tour.automations-page":
    "Ein Kalender. Zieh einen Bot auf eine Uhrzeit, und er läuft von selbst; das Ergebnis landet in seinem Chat. „Weiter“ bringt dich zurück zum Chat.",
  "onboarding.tour.done":
    "Das war die Tour, und du bist zurück im Chat. Dein Telefon, das Terminal und alles andere findest du in den Einstellungen. Unter Einstellungen → Allgemein kannst du die Tour jederzeit wiederholen.",
  "onboarding.perms.title": "Berechtigungen",
  "onboarding.perms.intro": "Optional, und nur dann genutzt, wenn du die Funktion verwenden willst.",
  "onboarding.perms.mic": "Mikrofon und Sprache",
  "onboarding.perms.micDetail": "Diktieren ins Eingabefeld.",
  "onboarding.perms.openSettings": "Einstellungen öffnen",
  "onboarding.perms.enable": "Aktivieren",
  "onboarding.reel.next": "Weiter",
  "onboarding.reel.title": "Was deine Bots können",
  "onboarding.reel.scenes": "Szenen",
  "onboarding.card.custom": "Oder gib deine eigene Antwort ein…",
  "onboarding.spot.gotIt": "Verstanden",
  "onboarding.spot.composer":
    "Hier sprichst du mit deinen Bots. Mit ⌘K findest du jeden Bot, jeden Raum und jede Nachricht.",
  "onboarding.spot.model":
    "Dieser Bot läuft mit der Engine, die hier steht. Du kannst sein Modell jederzeit ändern, auch mitten in der Unterhaltung.",
  "onboarding.spot.approval":
    "Shell-Befehle und Dateiänderungen kommen als Karten wie diese. Erlaube sie oder lehne sie ab. Nichts Riskantes läuft ohne dich.",
  "onboarding.spot.connector":
    "Braucht ein Bot eine App, die du nicht verbunden hast, fragt er hier danach. Melde dich einmal in deinem Browser an, und der Bot kann sie verwenden.",
  "onboarding.phone.title": "Dein Telefon",
  "onboarding.phone.intro":
    "Orvane Mobile bringt deine Agenten, Threads und Freigaben auf dein Smartphone oder Tablet. Hol es dir jetzt oder später über das Menü unten in der Seitenleiste.",
  "onboarding.phone.android": "Android · Google Play",
  "onboarding.phone.ios": "iPhone und iPad · TestFlight-Beta",
  "onboarding.phone.continue": "Weiter",
  "onboarding.phone.skip": "Erst mal überspringen",
  "onboarding.reel.agents.title": "Jeder Chat ist ein echter Agent",
  "onboarding.reel.agents.body":
    "Jeder Bot in der Seitenleiste läuft auf seinem eigenen Computer, mit eigenem Modell, Gedächtnis und eigener Persönlichkeit. Sprich mit ihnen wie mit deinen Kontakten.",
  "onboarding.reel.hands.title": "Sie haben Hände",
  "onboarding.reel.hands.body":
    "Jeder Bot kann einen Computer, verbundene Apps und eine Stimme bekommen. Öffne den Computer-Bereich und sieh ihm bei der Arbeit zu, oder übernimm selbst.",
  "onboarding.reel.apps.title": "Verbundene Apps",
  "onboarding.reel.apps.body":
    "Gmail, Slack, GitHub, Notion und Hunderte mehr. Melde dich einmal an, und dein Bot kann sie als Tools verwenden. Braucht ein Bot eine App, die du nicht verbunden hast, fragt er direkt im Chat.",
  "onboarding.reel.channels.title": "Hol Bots in einen Raum",
  "onboarding.reel.channels.body":
    "In einem Kanal sind mehrere Bots und du. Erwähne einen mit @, um zu bestimmen, wer antwortet. Halte Arbeit, Privates und jedes Projekt getrennt.",
  "onboarding.reel.automations.title": "Einmal einrichten, dann läuft es",
  "onboarding.reel.automations.body":
    "Zieh einen Bot in den Kalender, und er läuft von selbst. Gib einer anderen App eine Webhook-Adresse, und der Bot wacht auf, sobald sie aufgerufen wird.",
  "onboarding.reel.terminal.title": "Auch im Terminal",
  "onboarding.reel.terminal.body":
    "Dieselben Bots, Threads und Routinen gibt es in der Web-App — mach auf jedem Gerät weiter.",
  "onboarding.bot.title": "Lerne deinen Teamkollegen kennen",
  "onboarding.you.title": "Dich kennenlernen",
  "onboarding.learned.title": "Was ich gelernt habe",
  "onboarding.bot.intro":
    "Gib ihm einen Namen, eine Farbe und eine Sache, die er immer beachten soll. All das kannst du später in seinen Einstellungen ändern.",
  "onboarding.bot.name": "Name des Bots",
  "onboarding.bot.color": "Farbe",
  "onboarding.bot.colorAria": "Farbe: {color}",
  "onboarding.bot.soul": "Eine dauerhafte Anweisung",
  "onboarding.bot.soulPlaceholder": "Antworte kurz und zeig, wie du vorgegangen bist.",
  "onboarding.bot.finish": "Fertig",
  "onboarding.bot.saving": "Wird gespeichert…",
  "onboarding.bot.error":
    "Der Bot konnte nicht gespeichert werden. Mach trotzdem weiter und bearbeite ihn später in seinen Einstellungen.",
  "onboarding.bot.finishAnyway": "Trotzdem fertig",
  "onboarding.you.intro":
    "{name} möchte etwas über dich wissen, damit schon die erste Aufgabe gelingt. Beantworte, was du magst.",
  "onboarding.you.nameLabel": "Wie soll {name} dich nennen?",
  "onboarding.you.namePlaceholder": "Dein Name",
  "onboarding.you.roleLabel": "Was machst du beruflich?",
  "onboarding.you.rolePlaceholder": "z. B. Ich führe eine kleine Bäckerei",
  "onboarding.you.focusLabel": "Womit soll er dir zuerst helfen?",
  "onboarding.you.focusAria": "Womit er zuerst helfen soll",
  "onboarding.you.ownPlaceholder": "Etwas anderes…",
  "onboarding.you.ownAria": "Etwas anderes, womit er helfen soll",
  "onboarding.you.addOwn": "Hinzufügen",
  "onboarding.you.updatesLabel": "Wie möchtest du auf dem Laufenden bleiben?",
  "onboarding.you.updatesAria": "Wie du auf dem Laufenden bleiben möchtest",
  "onboarding.you.updatesShort": "Kurz und knapp",
  "onboarding.you.updatesDetailed": "Mit allen Einzelheiten",
  "onboarding.learned.yourTeammate": "Dein Teammitglied",
  "onboarding.learned.heard":
    "Das habe ich über dich gelernt. Streich, was ich falsch verstanden habe — den Rest merke ich mir.",
  "onboarding.learned.nothing":
    "Kein Problem — ich lerne unterwegs dazu. Du kannst mir jederzeit etwas über dich erzählen, sag einfach „Merk dir, dass …“",
  "onboarding.learned.listAria": "Was ich gelernt habe",
  "onboarding.learned.forgetAria": "Vergessen: {line}",
  "onboarding.learned.forget": "Das vergessen",
  "onboarding.learned.saved": "In den Anweisungen von {name} gespeichert. Du kannst es jederzeit im Profil ändern.",
  "onboarding.learned.failed":
    "Das konnte nicht gespeichert werden. Versuche es erneut, oder mach weiter und sag es {name} im Chat.",
  "onboarding.learned.saving": "Wird gespeichert…",
  "onboarding.learned.looksRight": "Stimmt so — los geht’s",
  "onboarding.learned.letsGo": "Los geht’s",
  "onboarding.learned.finishAnyway": "Trotzdem fertig",
  "onboarding.focus.email": "E-Mail und Posteingang",
  "onboarding.focus.research": "Recherche",
  "onboarding.focus.calendar": "Kalender und Besprechungen",
  "onboarding.focus.writing": "Schreiben",
  "onboarding.focus.coding": "Programmieren",
  "onboarding.focus.data": "Tabellen und Daten",
  "onboarding.focus.social": "Soziale Medien",
  "onboarding.focus.errands": "Besorgungen und Einkäufe",
  "onboarding.learned.name": "Ich nenne dich {name}.",
  "onboarding.learned.role": "Deine Arbeit: {role}.",
  "onboarding.learned.focus": "Als Erstes: {areas}.",
  "onboarding.learned.short": "Du magst Berichte kurz und knapp.",
  "onboarding.learned.detailed": "Du magst Berichte mit allen Einzelheiten.",
  "onboarding.learned.starter": "Fangen wir hiermit an: {area}. Das brauche ich:",
} satisfies MessageTable;
