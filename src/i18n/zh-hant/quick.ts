import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "切換對話",
  "quick.placeholder": "跳至機器人或團隊…",
  "quick.none": "沒有符合的對話。",
  "quick.empty": "還沒有訊息",
  "quick.you": "你",
  "quick.hint": "↑↓←→ 移動 · Enter 開啟 · Esc 關閉",
} satisfies MessageTable;
