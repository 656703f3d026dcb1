import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "Connexions enregistrées",
  "signIns.open": "Connectez-vous, puis fermez cette fenêtre pour garder la connexion",
  "signIns.error": "Impossible de l’ouvrir : {error}",
  "signIns.signedIn": "Connecté : {sites}",
  "signIns.empty": "Connectez-vous une fois ; les bots démarrent connectés. Ils ne voient jamais votre mot de passe",
  "signIns.clearHint": "Oublier toutes les connexions enregistrées",
  "signIns.clear": "Effacer",
  "signIns.show": "Afficher",
  "signIns.add": "Ajouter",
  "signIns.signIn": "Se connecter",
} satisfies MessageTable;
