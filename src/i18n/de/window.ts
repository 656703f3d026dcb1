import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Minimieren",
  "window.maximize": "Maximieren",
  "window.restore": "Wiederherstellen",
  "window.close": "Schließen",
} satisfies MessageTable;
