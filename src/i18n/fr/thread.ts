import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Ce fil n’est plus ici.",
  "thread.goneShowing": "Ce fil n’est plus ici. {name} s’affiche à la place.",
  "thread.deletedElsewhere": "Ce fil a été supprimé ailleurs",
  "thread.unsentKept": "Ce que vous n’aviez pas envoyé se trouve maintenant dans la zone de message.",
} satisfies MessageTable;
