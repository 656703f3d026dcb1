import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "Conversas ativas",
  "attention.empty": "Nenhuma conversa ativa",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "Fixar",
  "attention.unpin": "Desafixar",
} satisfies MessageTable;
