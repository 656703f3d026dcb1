import type { MessageTable } from "../en";

export const presence = {
  "presence.failed": "Échec de la dernière exécution",
  "presence.ready": "Prêt",
} satisfies MessageTable;
