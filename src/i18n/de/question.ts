import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} fragt",
  "question.card.title": "Dein Bot fragt",
  "question.tab.numbered": "Frage {index}",
  "question.progress": "{answered} von {count} beantwortet",
  "question.multiHint": "Wähle alles aus, was passt",
  "question.other": "Etwas anderes",
  "question.otherPlaceholder": "Gib deine Antwort ein…",
  "question.submit": "Antwort senden",
  "question.submitAll": "Antworten senden",
  "question.status.answered": "Beantwortet",
  "question.status.waiting": "Wartet auf deine Antwort",
  "question.aria.card": "Fragen von deinem Bot",
  "question.aria.tabs": "Fragen",
  "question.title": "Der Agent hat eine Frage",
  "question.skip": "Überspringen",
} satisfies MessageTable;
