import type { MessageTable } from "../en";

export const room = {
  "room.hint.dm": "Antworte hier, um die Unterhaltung zwischen den Bots fortzusetzen.",
  "room.hint.everyone": "Alle antworten, solange du nicht bestimmte Bots mit @ erwähnst.",
  "room.hint.mentions": "Erwähne einen Bot mit @, um ihn dazuzuholen.",
  "room.hint.lead": "{name} antwortet standardmäßig — erwähne mit @ einen anderen Bot, damit stattdessen er antwortet.",
  "room.hint.leadFallback": "Der Lead-Bot",
} satisfies MessageTable;
