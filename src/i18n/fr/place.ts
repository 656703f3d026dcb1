import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "Ordinateur cloud",
  "place.vm": "VM locale",
  "place.local": "Cet ordinateur",
  "place.browser": "Navigateur",
  "place.auto": "Auto",
  "place.off": "Désactivé",
  "place.chipTitle": "Où ce fil travaille",
  "place.chipAria": "Ce fil travaille sur : {place}",
  "place.pinnedHere": "Défini pour ce fil",
  "place.fromBot": "Défini par le bot",
  "place.live": "Utilisé en ce moment",
  "place.busy": "Attendez la fin du tour en cours, puis changez ce réglage.",
  "place.offHint": "Le bot travaille sans ordinateur. Changez cela dans ses réglages.",
  "place.followBot": "Comme le bot",
  "place.followBotDetail": "Suivre le réglage du bot, actuellement : {place}",
  "place.unavailable": "Pas encore configuré",
  "place.pinnedNote":
    "Le lieu de travail de cette conversation est fixé : {place}. Changez-le depuis la zone de message.",
} satisfies MessageTable;
