import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} pergunta",
  "question.card.title": "Seu bot pergunta",
  "question.tab.numbered": "Pergunta {index}",
  "question.progress": "{answered} de {count} respondidas",
  "question.multiHint": "Escolha todas as opções que se aplicam",
  "question.other": "Outra coisa",
  "question.otherPlaceholder": "Digite sua resposta…",
  "question.submit": "Enviar resposta",
  "question.submitAll": "Enviar respostas",
  "question.status.answered": "Respondida",
  "question.status.waiting": "Aguardando sua resposta",
  "question.aria.card": "Perguntas do seu bot",
  "question.aria.tabs": "Perguntas",
  "question.title": "O agente tem uma pergunta",
  "question.skip": "Pular",
} satisfies MessageTable;
