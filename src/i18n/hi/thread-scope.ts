import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "कौन से थ्रेड दिखाने हैं",
  "threadScope.mine": "मेरे",
  "threadScope.shared": "साझा",
  "threadScope.automated": "स्वचालित",
  "threadScope.all": "सभी",
  "threadScope.openNow": "अभी खुले हैं",
  "threadScope.sharedBy": "{name} ने शेयर किया",
  "threadScope.sharedThread": "साझा थ्रेड",
  "threadScope.automatedBy": "स्वचालित: {name}",
  "threadScope.automatedRun": "स्वचालित रन",
  "threadScope.empty.mine": "अभी आपका कोई थ्रेड नहीं है। “सभी” आज़माएँ।",
  "threadScope.empty.shared": "आपके साथ कुछ शेयर नहीं किया गया है।",
  "threadScope.empty.automated": "अभी कोई स्वचालित रन नहीं है।",
} satisfies MessageTable;
