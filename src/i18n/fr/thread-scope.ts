import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "Fils à afficher",
  "threadScope.mine": "Les miens",
  "threadScope.shared": "Partagés",
  "threadScope.automated": "Automatisés",
  "threadScope.all": "Tous",
  "threadScope.openNow": "Ouverts actuellement",
  "threadScope.sharedBy": "Partagé par {name}",
  "threadScope.sharedThread": "Fil partagé",
  "threadScope.automatedBy": "Automatisé : {name}",
  "threadScope.automatedRun": "Exécution automatisée",
  "threadScope.empty.mine": "Aucun fil à vous pour l’instant. Essayez Tous.",
  "threadScope.empty.shared": "Rien n’est partagé avec vous.",
  "threadScope.empty.automated": "Pas encore d’exécution automatisée.",
} satisfies MessageTable;
