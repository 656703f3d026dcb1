import type { MessageTable } from "../en";

export const organization = {
  "organization.additive":
    "Modelle der Firma kommen zu deinen persönlichen und lokalen Modellen hinzu. Diese Modelle und Konten bleiben verfügbar.",
  "organization.privacy":
    "Beim Verbinden wird dein Chatverlauf nicht hochgeladen. Anfragen an Firmenmodelle laufen über das Gateway deiner Organisation.",
  "organization.zoravarOnly": "Verbinde eine Organisation in der Desktop-App auf diesem Computer.",
  "organization.loading": "Verbindung zur Organisation wird geladen…",
  "organization.loadFailed":
    "Die Verbindung zur Organisation konnte nicht geladen werden. Versuche es mit „Aktualisieren“.",
  "organization.actionFailed":
    "Das konnte nicht abgeschlossen werden. Aktualisiere die Verbindung und versuche es erneut.",
  "organization.signInHelp": "Melde dich mit deiner geschäftlichen E-Mail-Adresse sicher in deinem Browser an.",
  "organization.address": "Eigene URL des Admin-Portals",
  "organization.signIn": "Mit deiner Organisation anmelden",
  "organization.working": "Browser wird geöffnet…",
  "organization.advanced": "Erweitert",
  "organization.advancedHelp": "Verwende eine eigene Adresse nur, wenn deine Organisation dir eine gegeben hat.",
  "organization.browserConsent":
    "Schließe die Anmeldung in deinem Browser ab. Orvane Zoravar verbindet sich dann von selbst.",
  "organization.customSignIn": "Bei eigenem Admin-Portal anmelden",
  "organization.securityDetails": "Sicherheitsdetails",
  "organization.securityDetailsHelp": "Du kannst diesen Code mit dem vergleichen, den dein Browser anzeigt.",
  "organization.code": "Prüfcode",
  "organization.cancel": "Anmeldung abbrechen",
  "organization.reauth":
    "Der Firmenzugang braucht eine neue Anmeldung. Trenne unten die Verbindung und melde dich dann wieder an. Persönliche und lokale Modelle sind weiterhin verfügbar.",
  "organization.modelHelp":
    "Wähle in der Modellauswahl einen Eintrag der Firma, um den Zugang deiner Organisation zu verwenden. Den Zugang zu Firmenmodellen verwaltet deine Organisation.",
  "organization.managedEngine":
    "Diese Firmenverbindung wird von deiner Organisation verwaltet. Um sie zu aktualisieren oder zu trennen, öffne Einstellungen → Organisation. Deine persönlichen Konten bei Anbietern sind davon getrennt.",
  "organization.engineUnavailable":
    "Der Firmenzugang ist nicht verfügbar. Prüfe die Verbindung zu deiner Organisation und ob die passende persönliche Engine installiert ist; melde dich hier nicht mit einem persönlichen Konto an.",
  "organization.modelCount": "Freigegebene Modelle: {count}",
  "organization.notConfigured": "Nicht eingerichtet",
  "organization.noModels":
    "Noch sind keine Firmenmodelle verfügbar. Bitte den Administrator deiner Organisation, den Zugang einzurichten.",
  "organization.disconnectTitle": "Organisation trennen?",
  "organization.disconnectWarning":
    "Das entfernt den Firmenzugang von diesem Computer und stoppt laufende Züge mit Firmenmodellen. Deine Chats, persönlichen Konten und lokalen Modelle bleiben. Züge mit Firmenmodellen werden nicht auf deine persönliche Rechnung umgestellt.",
  "organization.keepConnection": "Verbindung behalten",
  "organization.disconnectConfirm": "Von der Organisation trennen",
  "organization.disconnect": "Trennen…",
  "organization.refresh": "Aktualisieren",
  "organization.unavailable":
    "Der Zugang der Organisation ist gerade nicht verfügbar. Deine persönlichen und lokalen Modelle sind unverändert.",
  "organization.expires": "Läuft am {date} ab",
} satisfies MessageTable;
