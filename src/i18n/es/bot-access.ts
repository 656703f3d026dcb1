import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "Elige qué servidores MCP puede usar este bot.",
  "botAccess.mcpRefreshError": "No se pudo actualizar la lista de servidores MCP. Inténtalo de nuevo.",
  "botAccess.mcpEmpty": "Todavía no hay servidores MCP. Añade uno para dar a este bot sus herramientas.",
  "botAccess.mcpDisabled": "Apagado para todos los bots",
  "botAccess.mcpAllow": "Permitir que este bot use {name}",
  "botAccess.mcpAdd": "Añadir un servidor MCP…",
  "botAccess.mcpUseAll": "Usar todos los servidores MCP",
  "botAccess.mcpBusy": "Detén el turno de este bot antes de cambiar sus servidores MCP",
  "botAccess.connectApp": "Conectar una app…",
} satisfies MessageTable;
