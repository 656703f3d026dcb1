import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "Chamada ao vivo com {name} · {minutes} min",
  "liveCall.you": "Você",
  "liveCall.toolImage": "Resultado de {name}",
  "liveCall.summary": "Linhas: {lines}",
  "liveCall.open": "Abrir transcrição",
  "liveCall.close": "Recolher transcrição",
  "liveCall.callAgain": "Ligar novamente",
  "liveCall.copy": "Copiar transcrição",
  "liveCall.copied": "Copiada",
} satisfies MessageTable;
