import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "Bots occupés",
  "statusStrip.needsOne": "{count} a besoin de vous",
  "statusStrip.needsMany": "{count} ont besoin de vous",
  "statusStrip.working": "{count} au travail",
} satisfies MessageTable;
