import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · atividade",
  "activity.show": "Mostrar atividade",
  "activity.close": "Fechar atividade",
  "activity.empty": "Nada ainda. Os passos aparecem aqui ao vivo enquanto o bot trabalha.",
} satisfies MessageTable;
