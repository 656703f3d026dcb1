import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "Trabajó durante {time}",
  "runFooter.stepOne": "1 paso",
  "runFooter.stepMany": "{count} pasos",
  "runFooter.replay": "Repetición",
  "runFooter.replayHint": "Abre el equipo del bot y mira su trabajo en directo",
  "runFooter.share": "Compartir",
  "runFooter.shareHint": "Guarda esta ejecución como una página web que puedes compartir",
} satisfies MessageTable;
