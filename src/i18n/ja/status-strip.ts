import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "作業中のボット",
  "statusStrip.needsOne": "{count} 体が対応待ち",
  "statusStrip.needsMany": "{count} 体が対応待ち",
  "statusStrip.working": "{count} 体が作業中",
} satisfies MessageTable;
