import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "Renommer",
  "rename.named": "Renommer {name}",
  "rename.agent": "Renommer l’agent",
  "rename.doubleClick": "Double-cliquez pour renommer",
  "rename.cancelHint": "Annuler (Échap) — garder l’ancien nom",
} satisfies MessageTable;
