import type { MessageTable } from "../en";

export const note = {
  "note.title": "Ajouter un commentaire",
  "note.placeholder": "Votre commentaire pour le bot…",
  "note.hint": "Ctrl+Entrée pour ajouter",
  "note.cancel": "Annuler",
  "note.add": "Ajouter",
  "note.comment": "Commentaire",
  "note.sourceReply": "Réponse de {name} à {time}",
  "note.sourceReplyNoTime": "Réponse de {name}",
  "note.region": "Annoter une zone",
  "note.regionHint": "Tracez un cadre autour de ce que vous voulez commenter",
  "note.regionFailed": "Impossible d’enregistrer la capture",
} satisfies MessageTable;
