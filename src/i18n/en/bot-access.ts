export const botAccess = {
  "botAccess.mcpDescription": "",
  "botAccess.mcpRefreshError": "",
  "botAccess.mcpEmpty": "",
  "botAccess.mcpDisabled": "",
  "botAccess.mcpAllow": "",
  "botAccess.mcpAdd": "",
  "botAccess.mcpUseAll": "",
  "botAccess.mcpBusy": "",
  "botAccess.connectApp": "",
} as const;
