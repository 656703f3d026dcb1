import type { MessageTable } from "../en";

export const common = {
  "common.checkAgain": "फिर से जाँचें",
  "common.checking": "जाँच हो रही है…",
  "common.save": "सहेजें",
  "common.cancel": "रद्द करें",
  "common.close": "बंद करें",
  "common.add": "जोड़ें",
  "common.delete": "मिटाएँ",
  "common.undo": "पूर्ववत करें",
  "common.tryAgain": "फिर से कोशिश करें",
} satisfies MessageTable;
