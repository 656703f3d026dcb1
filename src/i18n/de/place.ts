import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "Cloud-Computer",
  "place.vm": "Lokale VM",
  "place.local": "Dieser Computer",
  "place.browser": "Browser",
  "place.auto": "Automatisch",
  "place.off": "Aus",
  "place.chipTitle": "Wo dieser Thread arbeitet",
  "place.chipAria": "Dieser Thread arbeitet auf: {place}",
  "place.pinnedHere": "Für diesen Thread festgelegt",
  "place.fromBot": "Vom Bot festgelegt",
  "place.live": "Gerade in Gebrauch",
  "place.busy": "Warte, bis der laufende Zug fertig ist, und ändere das dann.",
  "place.offHint": "Der Bot arbeitet ohne Computer. Das änderst du in seinen Einstellungen.",
  "place.followBot": "Wie der Bot",
  "place.followBotDetail": "Die Einstellung des Bots verwenden, gerade „{place}“",
  "place.unavailable": "Noch nicht eingerichtet",
  "place.pinnedNote": "Diese Unterhaltung ist auf „{place}“ festgelegt. Das änderst du am Nachrichtenfeld.",
} satisfies MessageTable;
