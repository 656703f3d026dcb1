import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Minimizar",
  "window.maximize": "Maximizar",
  "window.restore": "Restaurar",
  "window.close": "Fechar",
} satisfies MessageTable;
