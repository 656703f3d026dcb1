import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "A travaillé pendant {time}",
  "runFooter.stepOne": "1 étape",
  "runFooter.stepMany": "{count} étapes",
  "runFooter.replay": "Revoir",
  "runFooter.replayHint": "Ouvrir l’ordinateur du bot et suivre son travail en direct",
  "runFooter.share": "Partager",
  "runFooter.shareHint": "Enregistrer cette exécution sous forme de page web à partager",
} satisfies MessageTable;
