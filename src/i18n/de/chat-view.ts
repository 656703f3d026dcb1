import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "Neu",
  "chatView.newMessagesAria": "Neue Nachrichten",
  "chatView.stopped": "Gestoppt",
  "chatView.error.details": "Details",
  "chatView.error.unreachable": "Orvane ist nicht erreichbar. Prüfe deine Verbindung und versuche es erneut.",
  "chatView.error.rateLimited": "Gerade zu viele Anfragen. Warte einen Moment und versuche es erneut.",
  "chatView.error.busy": "Der Dienst ist gerade ausgelastet. Versuche es gleich erneut.",
  "chatView.error.connection": "Die Verbindung wurde unterbrochen. Versuche es erneut.",
  "chatView.error.timeout": "Das hat zu lange gedauert. Versuche es erneut.",
  "chatView.error.access": "Der Zugriff wurde verweigert. Prüfe die Anmeldung und versuche es erneut.",
  "chatView.error.notFound": "Das wurde nicht gefunden. Vielleicht wurde es entfernt.",
  "chatView.error.tooLarge": "Das ist zu groß zum Senden.",
  "chatView.error.server": "Auf der Gegenseite ist etwas schiefgegangen. Versuche es erneut.",
  "chatView.error.generic": "Etwas ist schiefgegangen. Versuche es erneut.",
} satisfies MessageTable;
