import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "चुनें कि यह बॉट कौन से MCP सर्वर इस्तेमाल कर सकता है।",
  "botAccess.mcpRefreshError": "MCP सर्वर की सूची रीफ़्रेश नहीं हो सकी। फिर से कोशिश करें।",
  "botAccess.mcpEmpty": "अभी कोई MCP सर्वर नहीं है। इस बॉट को टूल देने के लिए एक जोड़ें।",
  "botAccess.mcpDisabled": "सभी बॉट के लिए बंद है",
  "botAccess.mcpAllow": "इस बॉट को {name} इस्तेमाल करने दें",
  "botAccess.mcpAdd": "MCP सर्वर जोड़ें…",
  "botAccess.mcpUseAll": "सभी MCP सर्वर इस्तेमाल करें",
  "botAccess.mcpBusy": "इस बॉट के MCP सर्वर बदलने से पहले इसका टर्न रोकें",
  "botAccess.connectApp": "ऐप कनेक्ट करें…",
} satisfies MessageTable;
