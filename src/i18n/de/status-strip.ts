import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "Beschäftigte Bots",
  "statusStrip.needsOne": "{count} braucht dich",
  "statusStrip.needsMany": "{count} brauchen dich",
  "statusStrip.working": "{count} bei der Arbeit",
} satisfies MessageTable;
