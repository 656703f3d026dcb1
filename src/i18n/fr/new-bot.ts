import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed":
    "Votre bot a été créé, mais son préréglage n’a pas pu être appliqué entièrement. Vérifiez ses instructions dans les réglages : {error}",
  "newBot.intro": "Partez d’un métier, ou de rien. Vous pourrez tout changer ensuite.",
  "newBot.blank": "Bot vierge",
  "newBot.blankDescription": "Aucune instruction prédéfinie. Envoyez-lui /setup pour définir son rôle.",
} satisfies MessageTable;
