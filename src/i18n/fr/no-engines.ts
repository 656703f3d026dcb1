import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "Installez un moteur d'IA pour commencer",
  "noEngines.intro":
    "{app} n’est livré avec aucun modèle : vos bots s’appuient sur une CLI d’IA installée sur cet ordinateur, avec votre connexion existante. Configurez l’une de celles-ci, au choix, et vos bots prennent vie.",
} satisfies MessageTable;
