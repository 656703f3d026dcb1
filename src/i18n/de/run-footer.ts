import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "{time} gearbeitet",
  "runFooter.stepOne": "1 Schritt",
  "runFooter.stepMany": "{count} Schritte",
  "runFooter.replay": "Ansehen",
  "runFooter.replayHint": "Den Computer des Bots öffnen und live bei der Arbeit zusehen",
  "runFooter.share": "Teilen",
  "runFooter.shareHint": "Diesen Durchlauf als Webseite speichern, die du teilen kannst",
} satisfies MessageTable;
