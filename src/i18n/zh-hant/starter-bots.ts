import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "通用助理",
  "starterBots.assistant.description": "回答問題、草擬文字，並處理你交給它的任何事情。",
  "starterBots.inbox.title": "郵件分類",
  "starterBots.inbox.description": "閱讀你的收件匣，標出需要你處理的郵件，並草擬回覆供你核准。",
  "starterBots.research.title": "研究員",
  "starterBots.research.description": "搜尋網路和你的檔案，帶回一份附來源的簡報。",
  "starterBots.coder.title": "程式設計夥伴",
  "starterBots.coder.description": "在專案資料夾中工作：閱讀、編輯、執行測試、解釋變更。",
  "starterBots.community.title": "社群觀察員",
  "starterBots.community.description": "關注 Discord、Slack 或論壇，並依排程回報重要內容。",
  "starterBots.ops.title": "營運",
  "starterBots.ops.description": "讓行事曆、工作和後續追蹤持續推進；在事情延誤前提醒你。",
} satisfies MessageTable;
