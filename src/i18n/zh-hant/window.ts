import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "最小化",
  "window.maximize": "最大化",
  "window.restore": "還原",
  "window.close": "關閉",
  "window.mode.orvane": "你的機器人、對話串和群組聊天",
  "window.mode.code": "這台電腦上的程式設計代理",
  "window.mode.design": "代理可以編輯的畫板",
  "window.mode.switch": "在 {names} 之間切換",
  "window.mode.codeWaits": "Code 中有一個聊天在等你",
  "window.mode.codeNews": "Code 中有一個聊天有新消息",
} satisfies MessageTable;
