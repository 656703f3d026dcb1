import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "從 Grok Bot 匯入",
  "agentImport.description": "把你的 Grok Bot 代理移轉過來：指示、頭像、技能、例行工作和記憶。",
} satisfies MessageTable;
