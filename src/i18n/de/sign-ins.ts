import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "Gespeicherte Anmeldungen",
  "signIns.open": "Melde dich an und schließe dann das Fenster, um die Anmeldung zu behalten",
  "signIns.error": "Konnte nicht geöffnet werden: {error}",
  "signIns.signedIn": "Angemeldet: {sites}",
  "signIns.empty": "Melde dich einmal an; Bots sind dann schon angemeldet. Dein Passwort sehen sie nie",
  "signIns.clearHint": "Alle gespeicherten Anmeldungen vergessen",
  "signIns.clear": "Leeren",
  "signIns.show": "Anzeigen",
  "signIns.add": "Hinzufügen",
  "signIns.signIn": "Anmelden",
} satisfies MessageTable;
