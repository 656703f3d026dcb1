import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "Assistant généraliste",
  "starterBots.assistant.description":
    "Répond aux questions, rédige des textes et prend en charge ce que vous lui confiez.",
  "starterBots.inbox.title": "Tri des e-mails",
  "starterBots.inbox.description":
    "Lit votre boîte de réception, signale ce qui a besoin de vous et rédige des réponses à approuver.",
  "starterBots.research.title": "Recherche",
  "starterBots.research.description": "Fouille le web et vos fichiers, puis revient avec une synthèse sourcée.",
  "starterBots.coder.title": "Partenaire de code",
  "starterBots.coder.description":
    "Travaille dans un dossier de projet : lit, modifie, lance les tests, explique les changements.",
  "starterBots.community.title": "Veille des communautés",
  "starterBots.community.description":
    "Surveille Discord, Slack ou des forums et signale l’essentiel selon un planning.",
  "starterBots.ops.title": "Opérations",
  "starterBots.ops.description": "Fait avancer agendas, tâches et relances ; vous prévient avant que rien ne dérape.",
} satisfies MessageTable;
