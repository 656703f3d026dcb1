import type { MessageTable } from "../en";

export const computerAsk = {
  "computerAsk.folderTitle": "{name} इनका उपयोग करना चाहता है",
  "computerAsk.title": "{name} यह करना चाहता है: {what}",
  "computerAsk.hint":
    "इस कंप्यूटर पर। “अनुमति दें” चुनने पर यह इस थ्रेड के लिए Orvane के साथ शेयर होता है; आप कभी भी “रोकें” दबा सकते हैं।",
  "computerAsk.allow": "अनुमति दें",
  "computerAsk.allowing": "अनुमति दी जा रही है…",
  "computerAsk.deny": "अस्वीकार करें",
} satisfies MessageTable;
