import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "Importar desde Grok Bot",
  "agentImport.description": "Trae tus agentes de Grok Bot: instrucciones, avatares, habilidades, rutinas y recuerdos.",
} satisfies MessageTable;
