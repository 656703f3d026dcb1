import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "Reactivar",
  "kick.hint": "¿Se ha atascado? Detén este turno, vuelve a conectar con el equipo del bot y recarga el hilo",
  "kick.working": "Reactivando…",
  "kick.reconnected": "Conectado de nuevo",
  "kick.restarted": "El equipo se está reiniciando",
  "kick.failed": "No se pudo reactivar",
} satisfies MessageTable;
