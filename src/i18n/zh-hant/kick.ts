import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "喚醒",
  "kick.hint": "卡住了嗎？停止這個回合、重新連線到機器人的電腦並重新載入對話串",
  "kick.working": "正在喚醒…",
  "kick.reconnected": "已重新連線",
  "kick.restarted": "電腦重新啟動中",
  "kick.failed": "喚醒失敗",
} satisfies MessageTable;
