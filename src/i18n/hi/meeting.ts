import type { MessageTable } from "../en";

export const meeting = {
  "meeting.record": "मीटिंग रिकॉर्ड करें",
  "meeting.recordHint": "मीटिंग रिकॉर्ड करें: उसे टेक्स्ट में बदलें, फिर नोट्स पाएँ",
  "meeting.writingUp": "लिखा जा रहा है…",
  "meeting.written": "मीटिंग लिख ली गई है। उसके नोट्स का अनुरोध संदेश बॉक्स में तैयार है।",
  "meeting.stopAria": "मीटिंग की रिकॉर्डिंग रोकें",
  "meeting.stopHint": "रोकें और नोट्स पाएँ",
} satisfies MessageTable;
