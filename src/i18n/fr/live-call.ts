import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "Appel en direct avec {name} · {minutes} min",
  "liveCall.you": "Vous",
  "liveCall.toolImage": "Résultat de {name}",
  "liveCall.summary": "Lignes : {lines}",
  "liveCall.open": "Ouvrir la transcription",
  "liveCall.close": "Replier la transcription",
  "liveCall.callAgain": "Rappeler",
  "liveCall.copy": "Copier la transcription",
  "liveCall.copied": "Copié",
} satisfies MessageTable;
