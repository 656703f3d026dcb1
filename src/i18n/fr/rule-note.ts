import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "Laissez d’abord ce tour se terminer",
  "ruleNote.undoHint": "Demander au bot de tout remettre comme avant",
  "ruleNote.undoSent": "Annulation demandée",
  "ruleNote.refused": "Vous avez refusé, donc {name} s’est arrêté ici",
  "ruleNote.blocked": "Bloqué par vos règles : {action} — {name} s’est arrêté ici",
  "ruleNote.carryOn": "Envoyez un message pour continuer autrement.",
  "ruleNote.modelGone": "{model} n’a pas pu fonctionner ici : ce fil utilise de nouveau le modèle de {name}",
  "ruleNote.sendAgain": "Renvoyez votre message pour continuer.",
  "ruleNote.action.delete": "Supprimer quelque chose",
  "ruleNote.action.send": "Envoyer quelque chose",
  "ruleNote.action.run": "Exécuter une commande",
  "ruleNote.action.computer": "Utiliser votre ordinateur",
  "ruleNote.action.self": "Modifier sa propre configuration",
  "ruleNote.action.edit": "Modifier un fichier",
  "ruleNote.action.web": "Ouvrir une page web",
} satisfies MessageTable;
