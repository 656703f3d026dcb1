import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "Llamada en directo con {name} · {minutes} min",
  "liveCall.you": "Tú",
  "liveCall.toolImage": "Resultado de {name}",
  "liveCall.summary": "Líneas: {lines}",
  "liveCall.open": "Abrir la transcripción",
  "liveCall.close": "Contraer la transcripción",
  "liveCall.callAgain": "Llamar otra vez",
  "liveCall.copy": "Copiar la transcripción",
  "liveCall.copied": "Copiado",
} satisfies MessageTable;
