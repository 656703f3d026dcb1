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
  "common.copyFailed": "कॉपी नहीं हो सका। क्लिपबोर्ड का ऐक्सेस दें और फिर कोशिश करें।",
  "common.dismiss": "खारिज करें",
  "common.refresh": "रीफ़्रेश करें",
  "common.refreshFailed": "रीफ़्रेश नहीं हो सका: {reason}",
} satisfies MessageTable;
