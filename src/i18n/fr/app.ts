import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "Pas encore de bots. Créez le premier pour commencer à discuter.",
  "app.empty.connecting": "Connexion à Orvane…",
  "app.empty.connectingHint":
    "Cela prend un moment si la connexion est lente. Vérifiez votre accès à Internet si l’attente se prolonge.",
  "app.updated": "Orvane a été mis à jour. Rechargez la page pour continuer. Vos messages non envoyés sont conservés.",
  "app.reload": "Recharger",
  "app.partMissing": "Cette partie d’Orvane n’a pas pu être chargée. Vérifiez votre connexion ou rechargez la page.",
} satisfies MessageTable;
