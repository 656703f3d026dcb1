import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Nenhum bot ainda. Crie o primeiro para começar a conversar.",
  "app.empty.connecting": "Conectando ao Orvane…",
  "app.empty.connectingHint":
    "Isso pode demorar um pouco em uma conexão lenta. Se não avançar, verifique sua internet.",
  "app.updated":
    "O Orvane foi atualizado. Recarregue a página para continuar. Suas mensagens não enviadas são mantidas.",
  "app.reload": "Recarregar",
  "app.partMissing": "Não foi possível carregar esta parte do Orvane. Verifique sua conexão ou recarregue a página.",
} satisfies MessageTable;
