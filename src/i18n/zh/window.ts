import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "最小化",
  "window.maximize": "最大化",
  "window.restore": "还原",
  "window.close": "关闭",
} satisfies MessageTable;
