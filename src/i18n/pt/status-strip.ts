import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "Bots ocupados",
  "statusStrip.needsOne": "{count} precisa de você",
  "statusStrip.needsMany": "{count} precisam de você",
  "statusStrip.working": "{count} trabalhando",
} satisfies MessageTable;
