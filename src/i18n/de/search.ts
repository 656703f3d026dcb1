import type { MessageTable } from "../en";

export const search = {
  "search.messages": "Nachrichten",
  "search.groups": "Gruppen",
  "search.none": "Keine Nachricht enthält „{query}“.",
  "search.noneLoaded":
    "Keine Nachricht in den bisher geladenen Threads enthält „{query}“. Öffne einen älteren Thread, um auch ihn zu durchsuchen.",
  "search.partial":
    "Nur die bisher geladenen Threads wurden durchsucht. Öffne einen älteren Thread, um auch ihn zu durchsuchen.",
  "search.failed": "Suche fehlgeschlagen: {reason}",
  "search.otherVersion": "andere Version",
  "search.palette": "Befehlspalette",
  "search.placeholder": "Bots, Gruppen, Nachrichten suchen…",
  "search.empty": "Noch keine Unterhaltungen",
  "search.nothing": "Kein Bot, keine Gruppe und keine geladene Nachricht passt zu „{query}“",
} satisfies MessageTable;
