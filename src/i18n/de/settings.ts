import type { MessageTable } from "../en";

export const settings = {
  "settings.billing.open": "Abrechnung öffnen",
} satisfies MessageTable;
