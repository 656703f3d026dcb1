import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Dieser Thread ist nicht mehr da.",
  "thread.goneShowing": "Dieser Thread ist nicht mehr da. Stattdessen siehst du {name}.",
} satisfies MessageTable;
