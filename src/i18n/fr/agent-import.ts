import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "Importer depuis Grok Bot",
  "agentImport.description":
    "Récupérez vos agents de Grok Bot : instructions, avatars, compétences, routines et souvenirs.",
} satisfies MessageTable;
