import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "Ce qui demande votre accord",
  "approvalRules.subtitle":
    "Choisissez selon le type d’action. Par défaut suit le niveau d’autorisation ; avec Auto, {name} vous consulte quand même avant tout envoi ou toute suppression.",
  "approvalRules.defaultHint": "Le niveau d’autorisation décide : {choice}",
  "approvalRules.default": "Par défaut · {choice}",
  "approvalRules.choice.ask": "Demander",
  "approvalRules.choice.allow": "Autoriser",
  "approvalRules.choice.block": "Bloquer",
  "approvalRules.kind.send": "Envoyer ou publier",
  "approvalRules.kind.delete": "Supprimer",
  "approvalRules.kind.edit": "Modifier des fichiers",
  "approvalRules.kind.run": "Exécuter des commandes",
  "approvalRules.kind.web": "Aller sur le web",
  "approvalRules.kind.computer": "Utiliser Ce PC",
  "approvalRules.kind.self": "Modifier sa propre configuration",
  "approvalRules.kind.other": "Tout le reste",
  "approvalRules.kind.send.detail": "E-mails, messages, publications, invitations",
  "approvalRules.kind.delete.detail": "Suppression de fichiers, d’enregistrements ou de messages",
  "approvalRules.kind.edit.detail": "Création et modification de fichiers sur son ordinateur",
  "approvalRules.kind.run.detail": "Programmes et scripts sur son ordinateur",
  "approvalRules.kind.web.detail": "Consultation de pages et recherches",
  "approvalRules.kind.computer.detail": "Votre écran, vos fichiers et vos applications",
  "approvalRules.kind.self.detail": "Ses routines, ses compétences, son profil et son modèle",
  "approvalRules.kind.other.detail": "Ce qui n’entre dans aucune de ces catégories",
} satisfies MessageTable;
