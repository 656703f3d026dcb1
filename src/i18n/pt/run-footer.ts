import type { MessageTable } from "../en";

export const runFooter = {
  "runFooter.worked": "Trabalhou por {time}",
  "runFooter.stepOne": "1 passo",
  "runFooter.stepMany": "{count} passos",
  "runFooter.replay": "Rever",
  "runFooter.replayHint": "Abrir o computador do bot e ver o trabalho dele ao vivo",
  "runFooter.share": "Compartilhar",
  "runFooter.shareHint": "Salvar esta execução como uma página da web que você pode compartilhar",
} satisfies MessageTable;
