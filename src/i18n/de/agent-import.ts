import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "Aus Grok Bot importieren",
  "agentImport.description":
    "Hol deine Agenten aus Grok Bot herüber: Anweisungen, Avatare, Skills, Routinen und Erinnerungen.",
} satisfies MessageTable;
