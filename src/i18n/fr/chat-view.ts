import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "Nouveau",
  "chatView.newMessagesAria": "Nouveaux messages",
  "chatView.stopped": "Arrêté",
  "chatView.error.details": "Détails",
  "chatView.error.unreachable": "Impossible de joindre Orvane. Vérifiez votre connexion, puis réessayez.",
  "chatView.error.rateLimited": "Trop de requêtes en ce moment. Patientez un instant, puis réessayez.",
  "chatView.error.busy": "Le service est occupé. Réessayez dans un instant.",
  "chatView.error.connection": "La connexion a été coupée. Réessayez.",
  "chatView.error.timeout": "Cela a pris trop de temps. Réessayez.",
  "chatView.error.access": "L’accès a été refusé. Vérifiez la connexion au compte, puis réessayez.",
  "chatView.error.notFound": "Introuvable. L’élément a peut-être été supprimé.",
  "chatView.error.tooLarge": "C’est trop volumineux pour être envoyé.",
  "chatView.error.server": "Un problème est survenu côté serveur. Réessayez.",
  "chatView.error.generic": "Un problème est survenu. Réessayez.",
} satisfies MessageTable;
