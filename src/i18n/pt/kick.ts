import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "Destravar",
  "kick.hint": "Travou? Pare este turno, reconecte ao computador do bot e recarregue a conversa",
  "kick.working": "Destravando…",
  "kick.reconnected": "Reconectado",
  "kick.restarted": "Computador reiniciando",
  "kick.failed": "Não foi possível destravar",
} satisfies MessageTable;
