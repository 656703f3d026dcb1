export const botAccess = {
  "botAccess.mcpDescription": "Choose which MCP servers this bot can use.",
  "botAccess.mcpRefreshError": "The list of MCP servers could not be refreshed. Try again.",
  "botAccess.mcpEmpty": "No MCP servers yet. Add one to give this bot its tools.",
  "botAccess.mcpDisabled": "Switched off for all bots",
  "botAccess.mcpAllow": "Let this bot use {name}",
  "botAccess.mcpAdd": "Add an MCP server…",
  "botAccess.mcpUseAll": "Use all MCP servers",
  "botAccess.mcpBusy": "Stop this bot's turn before changing its MCP servers",
  "botAccess.connectApp": "Connect an app…",
} as const;
