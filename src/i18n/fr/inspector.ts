import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "Vues de l’inspecteur",
  "inspector.run.title": "Journal d’exécution",
  "inspector.run.hint":
    "Activité enregistrée pour cette conversation. Les commandes peuvent être raccourcies ; Events et Raw contiennent les détails techniques enregistrés.",
  "inspector.run.copy": "Copier le journal d’exécution expurgé",
  "inspector.run.copied":
    "Copié. Relisez le journal avant de le partager ; l’expurgation peut laisser passer des secrets.",
  "inspector.run.copyFailed": "Impossible de copier le journal. Sélectionnez le texte pour le copier manuellement.",
  "inspector.run.recent": "Affichage des {count} dernières entrées.",
  "inspector.run.empty": "Aucune activité enregistrée dans cette conversation pour l’instant.",
  "inspector.run.running": "En cours",
  "inspector.run.complete": "Terminé",
  "inspector.run.failed": "Échec",
  "inspector.run.observed": "Enregistré",
  "inspector.run.userInput": "Saisie de l’utilisateur",
  "inspector.run.screen": "Écran observé",
  "inspector.run.response": "Réponse enregistrée",
} satisfies MessageTable;
