import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "沒有需要你處理的事。你的機器人正在處理。",
  "needsYou.approvals": "核准要求",
  "needsYou.denyAria": "拒絕：{title}",
  "needsYou.allowAria": "允許：{title}",
  "needsYou.failedRuns": "未能執行的例行工作",
  "needsYou.missed": "錯過預定時間",
  "needsYou.failed": "失敗",
  "needsYou.waiting": "等待你回答",
} satisfies MessageTable;
