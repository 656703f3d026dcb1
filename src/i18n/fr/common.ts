import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "Vérifier à nouveau",
  "common.checking": "Vérification…",
  "common.save": "Enregistrer",
  "common.cancel": "Annuler",
  "common.close": "Fermer",
  "common.add": "Ajouter",
  "common.delete": "Supprimer",
  "common.undo": "Annuler l'action",
  "common.tryAgain": "Réessayer",
  "common.copyFailed": "Copie impossible. Autorisez l’accès au presse-papiers et réessayez.",
  "common.dismiss": "Ignorer",
  "common.refresh": "Actualiser",
  "common.refreshFailed": "Impossible d’actualiser : {reason}",
} satisfies MessageTable;
