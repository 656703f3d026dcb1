import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "Profil von {name}",
  "botProfile.looksAfter": "Kümmert sich um",
  "botProfile.newThread": "Neuer Thread",
  "botProfile.responsibilities": "Zuständigkeiten",
  "botProfile.responsibilitiesDetail": "Ziele, Zeitplan, was ihn weckt",
  "botProfile.kick": "Anstoßen",
  "botProfile.kickDetail": "Hängt er? Diesen Zug stoppen und neu verbinden",
  "botProfile.allSettings": "Alle Einstellungen",
} satisfies MessageTable;
