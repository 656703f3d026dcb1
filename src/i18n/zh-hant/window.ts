import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "最小化",
  "window.maximize": "最大化",
  "window.restore": "還原",
  "window.close": "關閉",
} satisfies MessageTable;
