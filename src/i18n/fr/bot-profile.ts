import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "Profil de {name}",
  "botProfile.looksAfter": "S’occupe de",
  "botProfile.newThread": "Nouveau fil",
  "botProfile.responsibilities": "Responsabilités",
  "botProfile.responsibilitiesDetail": "Objectifs, planning, ce qui le réveille",
  "botProfile.kick": "Débloquer",
  "botProfile.kickDetail": "Bloqué ? Arrête ce tour et se reconnecte",
  "botProfile.allSettings": "Tous les réglages",
} satisfies MessageTable;
