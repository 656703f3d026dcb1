import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "このボットが使える MCP サーバーを選びます。",
  "botAccess.mcpRefreshError": "MCP サーバーの一覧を更新できませんでした。もう一度お試しください。",
  "botAccess.mcpEmpty": "MCP サーバーはまだありません。追加すると、このボットがそのツールを使えるようになります。",
  "botAccess.mcpDisabled": "すべてのボットでオフになっています",
  "botAccess.mcpAllow": "このボットに {name} の使用を許可",
  "botAccess.mcpAdd": "MCP サーバーを追加…",
  "botAccess.mcpUseAll": "すべての MCP サーバーを使う",
  "botAccess.mcpBusy": "MCP サーバーを変更する前に、このボットのターンを停止してください",
  "botAccess.connectApp": "アプリを接続…",
} satisfies MessageTable;
