import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "Escolha quais servidores MCP este bot pode usar.",
  "botAccess.mcpRefreshError": "Não foi possível atualizar a lista de servidores MCP. Tente novamente.",
  "botAccess.mcpEmpty": "Nenhum servidor MCP ainda. Adicione um para dar ferramentas a este bot.",
  "botAccess.mcpDisabled": "Desativado para todos os bots",
  "botAccess.mcpAllow": "Deixar este bot usar {name}",
  "botAccess.mcpAdd": "Adicionar um servidor MCP…",
  "botAccess.mcpUseAll": "Usar todos os servidores MCP",
  "botAccess.mcpBusy": "Pare o turno deste bot antes de mudar os servidores MCP dele",
  "botAccess.connectApp": "Conectar um app…",
} satisfies MessageTable;
