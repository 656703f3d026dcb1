import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "Montrez-moi l’écran",
  "steer.status": "Où en êtes-vous ?",
  "steer.pause": "Pause après cette étape",
  "steer.screen.say": "Montrez-moi ce qu’il y a à l’écran en ce moment (faites une capture d’écran), puis continuez.",
  "steer.status.say": "Dites-moi en une ligne où vous en êtes, puis poursuivez.",
  "steer.pause.say":
    "Terminez l’étape en cours, puis faites une pause : dites-moi où vous en êtes et attendez-moi avant de continuer.",
} satisfies MessageTable;
