import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "Renomear",
  "rename.named": "Renomear {name}",
  "rename.agent": "Renomear agente",
  "rename.doubleClick": "Clique duas vezes para renomear",
  "rename.cancelHint": "Cancelar (Esc) — manter o nome antigo",
} satisfies MessageTable;
