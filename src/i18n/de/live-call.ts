import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "Live-Anruf mit {name} · {minutes} Min.",
  "liveCall.you": "Du",
  "liveCall.toolImage": "Ergebnis von {name}",
  "liveCall.summary": "Zeilen: {lines}",
  "liveCall.open": "Transkript öffnen",
  "liveCall.close": "Transkript einklappen",
  "liveCall.callAgain": "Noch einmal anrufen",
  "liveCall.copy": "Transkript kopieren",
  "liveCall.copied": "Kopiert",
} satisfies MessageTable;
