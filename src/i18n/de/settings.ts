import type { MessageTable } from "../en";

export const settings = {
  "settings.title": "Einstellungen",
  "settings.search": "Suchen",
  "settings.searchAria": "Einstellungen durchsuchen",
  "settings.close": "Einstellungen schließen",
  "settings.noMatch": "Nichts passt zu „{query}“",
  "settings.section.general": "Allgemein",
  "settings.section.appearance": "Darstellung",
  "settings.section.experimental": "Experimentell",
  "settings.section.usage": "Nutzung",
  "settings.section.people": "Personen",
  "settings.profile.title": "Profil",
  "settings.profile.subtitle": "Wird in der Seitenleiste angezeigt und automatisch gespeichert.",
  "settings.profile.name": "Dein Name",
  "settings.language.title": "Sprache",
  "settings.language.subtitle":
    "Die App folgt der Systemsprache, solange du hier keine wählst. Bisher ist nur ein Teil der Oberfläche übersetzt – der Rest bleibt auf Englisch.",
  "settings.language.aria": "Sprache der App",
  "settings.language.error": "Die Sprache konnte nicht gespeichert werden.",
  "settings.language.loadError":
    "Diese Sprache konnte nicht geladen werden. Prüfe deine Verbindung und versuche es erneut.",
  "settings.billing.open": "Abrechnung öffnen",
} satisfies MessageTable;
