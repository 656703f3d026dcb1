import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "Votre bot",
  "connectRequest.needs": "{name} a besoin de {app} pour cela",
  "connectRequest.signIn":
    "Connectez-vous sur {host}. Orvane ne voit jamais votre mot de passe, et vous pouvez déconnecter l’application à tout moment dans Applications connectées.",
  "connectRequest.appPage": "la page de {app}",
  "connectRequest.connect": "Connecter {app}",
  "connectRequest.openAgain": "Rouvrir {app}",
  "connectRequest.ready": "Prêt à envoyer",
  "connectRequest.done": "C’est fait — dites-lui de continuer",
} satisfies MessageTable;
