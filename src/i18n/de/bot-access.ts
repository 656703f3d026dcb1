import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "Wähle, welche MCP-Server dieser Bot verwenden darf.",
  "botAccess.mcpRefreshError": "Die Liste der MCP-Server konnte nicht aktualisiert werden. Versuche es erneut.",
  "botAccess.mcpEmpty": "Noch keine MCP-Server. Füge einen hinzu, um diesem Bot seine Tools zu geben.",
  "botAccess.mcpDisabled": "Für alle Bots ausgeschaltet",
  "botAccess.mcpAllow": "Diesen Bot {name} verwenden lassen",
  "botAccess.mcpAdd": "MCP-Server hinzufügen…",
  "botAccess.mcpUseAll": "Alle MCP-Server verwenden",
  "botAccess.mcpBusy": "Stoppe den Zug dieses Bots, bevor du seine MCP-Server änderst",
  "botAccess.connectApp": "App verbinden…",
} satisfies MessageTable;
