import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "Importar do Grok Bot",
  "agentImport.description": "Traga seus agentes do Grok Bot: instruções, avatares, habilidades, rotinas e memórias.",
} satisfies MessageTable;
