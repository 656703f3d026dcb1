import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "已儲存的登入",
  "signIns.open": "請登入，然後關閉該視窗以保留登入",
  "signIns.error": "無法開啟：{error}",
  "signIns.signedIn": "已登入：{sites}",
  "signIns.empty": "只要登入一次，機器人啟動時就已登入。它們絕不會看到你的密碼",
  "signIns.clearHint": "清除所有已儲存的登入",
  "signIns.clear": "清除",
  "signIns.show": "顯示",
  "signIns.add": "新增",
  "signIns.signIn": "登入",
} satisfies MessageTable;
