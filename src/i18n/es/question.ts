import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} pregunta",
  "question.card.title": "Tu bot pregunta",
  "question.tab.numbered": "Pregunta {index}",
  "question.progress": "{answered} de {count} respondidas",
  "question.multiHint": "Elige todas las que correspondan",
  "question.other": "Otra cosa",
  "question.otherPlaceholder": "Escribe tu respuesta…",
  "question.submit": "Enviar respuesta",
  "question.submitAll": "Enviar respuestas",
  "question.status.answered": "Respondida",
  "question.status.waiting": "Esperando tu respuesta",
  "question.aria.card": "Preguntas de tu bot",
  "question.aria.tabs": "Preguntas",
  "question.title": "El agente tiene una pregunta",
  "question.skip": "Omitir",
} satisfies MessageTable;
