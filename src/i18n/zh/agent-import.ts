import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "从 Grok Bot 导入",
  "agentImport.description": "把你的 Grok Bot 代理迁移过来：指令、头像、技能、例行任务和记忆。",
} satisfies MessageTable;
