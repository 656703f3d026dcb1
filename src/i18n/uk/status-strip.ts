import type { MessageTable } from "../en";

export const statusStrip = {
  "statusStrip.aria": "Зайняті боти",
  "statusStrip.needsOne": "Чекає на вас: {count}",
  "statusStrip.needsMany": "Чекають на вас: {count}",
  "statusStrip.working": "Працюють: {count}",
} satisfies MessageTable;
