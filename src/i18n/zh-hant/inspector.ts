import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "檢查器檢視",
  "inspector.run.title": "執行記錄",
  "inspector.run.hint": "這段對話的活動記錄。指令可能會縮短顯示；「事件」和「原始資料」包含記錄的技術細節。",
  "inspector.run.copy": "複製已遮蔽敏感資訊的執行記錄",
  "inspector.run.copied": "已複製。分享前請檢查記錄；自動遮蔽不一定能找出所有機密。",
  "inspector.run.copyFailed": "無法複製記錄。請選取文字後手動複製。",
  "inspector.run.recent": "顯示最近 {count} 筆記錄。",
  "inspector.run.empty": "這段對話還沒有活動記錄。",
  "inspector.run.running": "進行中",
  "inspector.run.complete": "已完成",
  "inspector.run.failed": "失敗",
  "inspector.run.observed": "已記錄",
  "inspector.run.userInput": "使用者輸入",
  "inspector.run.screen": "已查看螢幕",
  "inspector.run.response": "已記錄回覆",
} satisfies MessageTable;
