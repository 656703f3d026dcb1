import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "最小化",
  "window.maximize": "最大化",
  "window.restore": "元のサイズに戻す",
  "window.close": "閉じる",
} satisfies MessageTable;
