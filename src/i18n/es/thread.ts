import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Ese hilo ya no está aquí.",
  "thread.goneShowing": "Ese hilo ya no está aquí. Se muestra {name} en su lugar.",
} satisfies MessageTable;
