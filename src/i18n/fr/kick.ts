import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "Débloquer",
  "kick.hint": "Bloqué ? Arrête ce tour, se reconnecte à l’ordinateur du bot et recharge le fil",
  "kick.working": "Déblocage…",
  "kick.reconnected": "Reconnecté",
  "kick.restarted": "L’ordinateur redémarre",
  "kick.failed": "Échec du déblocage",
} satisfies MessageTable;
