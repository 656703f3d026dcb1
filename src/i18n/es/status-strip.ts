import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "Bots ocupados",
  "statusStrip.needsOne": "{count} te necesita",
  "statusStrip.needsMany": "{count} te necesitan",
  "statusStrip.working": "{count} trabajando",
} satisfies MessageTable;
