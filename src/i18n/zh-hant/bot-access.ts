import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "選擇此機器人可以使用哪些 MCP 伺服器。",
  "botAccess.mcpRefreshError": "無法重新整理 MCP 伺服器清單。請再試一次。",
  "botAccess.mcpEmpty": "還沒有 MCP 伺服器。新增一個，讓此機器人擁有工具。",
  "botAccess.mcpDisabled": "已對所有機器人關閉",
  "botAccess.mcpAllow": "讓此機器人使用 {name}",
  "botAccess.mcpAdd": "新增 MCP 伺服器…",
  "botAccess.mcpUseAll": "使用所有 MCP 伺服器",
  "botAccess.mcpBusy": "請先停止此機器人的目前回合，再變更其 MCP 伺服器",
  "botAccess.connectApp": "連結應用程式…",
} satisfies MessageTable;
