import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "Renombrar",
  "rename.named": "Renombrar {name}",
  "rename.agent": "Renombrar agente",
  "rename.doubleClick": "Haz doble clic para renombrar",
  "rename.cancelHint": "Cancelar (Esc): se conserva el nombre anterior",
} satisfies MessageTable;
