import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} quer usar",
  "computerAsk.title": "{name} quer {what}",
  "computerAsk.what.files": "usar seus arquivos",
  "computerAsk.what.command": "executar “{commands}”",
  "computerAsk.what.commands": "executar comandos",
  "computerAsk.what.screen": "usar sua tela, seu mouse e seu teclado",
  "computerAsk.what.other": "usar “{capability}”",
  "computerAsk.hint":
    "Neste computador. Permitir compartilha isso com o Orvane nesta conversa; você pode clicar em Parar a qualquer momento.",
  "computerAsk.allow": "Permitir",
  "computerAsk.allowing": "Permitindo…",
  "computerAsk.deny": "Negar",
} satisfies MessageTable;
