import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "Trocar de conversa",
  "quick.placeholder": "Ir para um bot ou uma equipe…",
  "quick.none": "Nenhuma conversa encontrada.",
  "quick.empty": "Nenhuma mensagem ainda",
  "quick.you": "Você",
  "quick.hint": "↑↓←→ para mover · Enter para abrir · Esc para fechar",
} satisfies MessageTable;
