import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "Instale um mecanismo de IA para começar",
  "noEngines.intro":
    "O {app} não traz um modelo próprio — seus bots funcionam com uma CLI de IA instalada neste computador, usando o login que você já tem. Configure qualquer uma destas e seus bots ganham vida.",
} satisfies MessageTable;
