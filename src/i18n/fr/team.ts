import type { MessageTable } from "../en";

export const team = {
  "team.create": "Créer une équipe",
  "team.name": "Nom de l’équipe",
  "team.closeDialog": "Fermer la fenêtre de l’équipe",
  "team.duplicate": "Une équipe porte déjà ce nom.",
  "team.moveIntro": "Choisissez des bots existants à déplacer ici.",
  "team.createIntro": "Commencez avec une équipe vide, ou choisissez des bots existants à déplacer ici.",
  "team.moveWarning":
    "Le déplacement change avec qui ils peuvent travailler et quelles instructions partagées ils lisent. Leurs discussions les suivent.",
  "team.existingBots": "Bots existants",
  "team.noBots": "Aucun autre bot à déplacer. Vous pourrez ajouter des bots plus tard.",
  "team.saving": "Enregistrement…",
  "team.move": "Déplacer des bots",
  "team.moveTo": "Déplacer des bots vers {name}",
  "team.moveOne": "Déplacer 1 bot",
  "team.moveMany": "Déplacer {count} bots",
  "team.moveSelected": "Déplacer les bots sélectionnés",
  "team.addBots": "Ajouter des bots",
  "team.addBotsTo": "Ajouter des bots à {name}",
  "team.renameEmpty": "Renommer l’équipe vide",
  "team.renameAria": "Renommer l’équipe {name}",
  "team.deleteEmpty": "Supprimer l’équipe vide",
  "team.deleteAria": "Supprimer l’équipe {name}",
  "team.deleteTitle": "Supprimer l’équipe {name} ?",
  "team.deleteDescription":
    "L’équipe vide et ses instructions partagées seront supprimées. Cette action est irréversible.",
  "team.delete": "Supprimer l’équipe",
  "team.empty": "Pas encore de bots dans cette équipe",
  "team.organizationHint":
    "Une équipe détermine quels bots travaillent ensemble et quelles instructions partagées ils lisent.",
  "team.instructions": "Instructions partagées",
  "team.instructionsTitle": "Instructions partagées de {name}",
  "team.instructionsEdit": "Modifier les instructions partagées de {name}",
  "team.instructionsHint":
    "Instructions partagées, montrées à chaque bot de cette équipe au début de chaque tour. Vous seul pouvez les modifier.",
  "team.instructionsClose": "Fermer les instructions partagées",
  "team.instructionsLoading": "Chargement des instructions partagées",
  "team.instructionsSave": "Enregistrer les instructions partagées",
  "team.instructionsDiscard": "Abandonner les modifications non enregistrées de ces instructions partagées ?",
} satisfies MessageTable;
