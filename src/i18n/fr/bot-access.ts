import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "Choisissez les serveurs MCP que ce bot peut utiliser.",
  "botAccess.mcpRefreshError": "Impossible d’actualiser la liste des serveurs MCP. Réessayez.",
  "botAccess.mcpEmpty": "Pas encore de serveur MCP. Ajoutez-en un pour donner ses outils à ce bot.",
  "botAccess.mcpDisabled": "Désactivé pour tous les bots",
  "botAccess.mcpAllow": "Autoriser ce bot à utiliser {name}",
  "botAccess.mcpAdd": "Ajouter un serveur MCP…",
  "botAccess.mcpUseAll": "Utiliser tous les serveurs MCP",
  "botAccess.mcpBusy": "Arrêtez le tour de ce bot avant de modifier ses serveurs MCP",
  "botAccess.connectApp": "Connecter une application…",
} satisfies MessageTable;
