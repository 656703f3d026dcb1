import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Réduire",
  "window.maximize": "Agrandir",
  "window.restore": "Restaurer",
  "window.close": "Fermer",
} satisfies MessageTable;
