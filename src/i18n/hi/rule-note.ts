import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "पहले यह टर्न पूरा होने दें",
  "ruleNote.undoHint": "बॉट से इसे पहले जैसा करने को कहें",
  "ruleNote.undoSent": "पूर्ववत करने को कहा गया",
} satisfies MessageTable;
