import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} vous pose une question",
  "question.card.title": "Votre bot vous pose une question",
  "question.tab.numbered": "Question {index}",
  "question.progress": "Réponses : {answered} sur {count}",
  "question.multiHint": "Choisissez tout ce qui convient",
  "question.other": "Autre chose",
  "question.otherPlaceholder": "Tapez votre réponse…",
  "question.submit": "Envoyer la réponse",
  "question.submitAll": "Envoyer les réponses",
  "question.status.answered": "Réponse donnée",
  "question.status.waiting": "En attente de votre réponse",
  "question.aria.card": "Questions de votre bot",
  "question.aria.tabs": "Questions",
  "question.title": "L’agent a une question",
  "question.skip": "Passer",
} satisfies MessageTable;
