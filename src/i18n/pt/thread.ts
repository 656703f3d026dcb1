import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Essa conversa não está mais aqui.",
  "thread.goneShowing": "Essa conversa não está mais aqui. Mostrando {name} no lugar dela.",
} satisfies MessageTable;
