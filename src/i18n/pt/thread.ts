import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Essa conversa não está mais aqui.",
  "thread.goneShowing": "Essa conversa não está mais aqui. Mostrando {name} no lugar dela.",
  "thread.deletedElsewhere": "Esta conversa foi excluída em outro lugar",
  "thread.unsentKept": "O que você não tinha enviado está agora na caixa de mensagem.",
} satisfies MessageTable;
