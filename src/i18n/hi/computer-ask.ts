import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} इनका उपयोग करना चाहता है",
  "computerAsk.title": "{name} {what} चाहता है",
  "computerAsk.what.files": "आपकी फ़ाइलों का उपयोग करना",
  "computerAsk.what.command": "“{commands}” चलाना",
  "computerAsk.what.commands": "कमांड चलाना",
  "computerAsk.what.screen": "आपकी स्क्रीन, माउस और कीबोर्ड का उपयोग करना",
  "computerAsk.what.other": "“{capability}” का उपयोग करना",
  "computerAsk.hint":
    "इस कंप्यूटर पर। “अनुमति दें” चुनने पर यह इस थ्रेड के लिए Orvane के साथ शेयर होता है; आप कभी भी “रोकें” दबा सकते हैं।",
  "computerAsk.allow": "अनुमति दें",
  "computerAsk.allowing": "अनुमति दी जा रही है…",
  "computerAsk.deny": "अस्वीकार करें",
} satisfies MessageTable;
