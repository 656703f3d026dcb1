import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Ce fil n’est plus ici.",
  "thread.goneShowing": "Ce fil n’est plus ici. {name} s’affiche à la place.",
} satisfies MessageTable;
