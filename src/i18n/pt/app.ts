import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Nenhum bot ainda. Crie o primeiro para começar a conversar.",
  "app.empty.connecting": "Conectando ao Orvane…",
  "app.empty.connectingHint":
    "Isso pode demorar um pouco em uma conexão lenta. Se não avançar, verifique sua internet.",
} satisfies MessageTable;
