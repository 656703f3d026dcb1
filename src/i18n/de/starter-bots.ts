import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "Allgemeiner Assistent",
  "starterBots.assistant.description": "Beantwortet Fragen, entwirft Texte und übernimmt, was du ihm gibst.",
  "starterBots.inbox.title": "E-Mail-Sortierung",
  "starterBots.inbox.description":
    "Liest deinen Posteingang, markiert, was dich braucht, und entwirft Antworten zur Freigabe.",
  "starterBots.research.title": "Recherche",
  "starterBots.research.description":
    "Durchsucht das Web und deine Dateien und liefert eine Zusammenfassung mit Quellen.",
  "starterBots.coder.title": "Coding-Partner",
  "starterBots.coder.description":
    "Arbeitet in einem Projektordner: liest, bearbeitet, führt Tests aus, erklärt Änderungen.",
  "starterBots.community.title": "Community-Beobachtung",
  "starterBots.community.description":
    "Beobachtet Discord, Slack oder Foren und berichtet nach Zeitplan, was wichtig ist.",
  "starterBots.ops.title": "Organisation",
  "starterBots.ops.description":
    "Hält Kalender, Aufgaben und Rückfragen in Gang und erinnert dich, bevor etwas liegen bleibt.",
} satisfies MessageTable;
