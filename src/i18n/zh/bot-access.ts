import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "选择此机器人可以使用哪些 MCP 服务器。",
  "botAccess.mcpRefreshError": "无法刷新 MCP 服务器列表。请重试。",
  "botAccess.mcpEmpty": "还没有 MCP 服务器。添加一个，让此机器人拥有工具。",
  "botAccess.mcpDisabled": "已对所有机器人关闭",
  "botAccess.mcpAllow": "允许此机器人使用 {name}",
  "botAccess.mcpAdd": "添加 MCP 服务器…",
  "botAccess.mcpUseAll": "使用所有 MCP 服务器",
  "botAccess.mcpBusy": "请先停止此机器人的本轮工作，再更改其 MCP 服务器",
  "botAccess.connectApp": "连接应用…",
} satisfies MessageTable;
