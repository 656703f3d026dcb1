import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "Quais conversas mostrar",
  "threadScope.mine": "Minhas",
  "threadScope.shared": "Compartilhadas",
  "threadScope.automated": "Automáticas",
  "threadScope.all": "Todas",
  "threadScope.openNow": "Abertas agora",
  "threadScope.sharedBy": "Compartilhada por {name}",
  "threadScope.sharedThread": "Conversa compartilhada",
  "threadScope.automatedBy": "Automática: {name}",
  "threadScope.automatedRun": "Execução automática",
  "threadScope.empty.mine": "Nenhuma conversa sua ainda. Experimente Todas.",
  "threadScope.empty.shared": "Nada compartilhado com você.",
  "threadScope.empty.automated": "Nenhuma execução automática ainda.",
} satisfies MessageTable;
