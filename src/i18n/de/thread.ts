import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "Dieser Thread ist nicht mehr da.",
  "thread.goneShowing": "Dieser Thread ist nicht mehr da. Stattdessen siehst du {name}.",
  "thread.deletedElsewhere": "Dieser Thread wurde an anderer Stelle gelöscht",
  "thread.unsentKept": "Was du noch nicht gesendet hattest, steht jetzt im Nachrichtenfeld.",
} satisfies MessageTable;
