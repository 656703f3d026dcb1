import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "{name} के साथ लाइव कॉल · {minutes} मिनट",
  "liveCall.you": "आप",
  "liveCall.toolImage": "{name} का नतीजा",
  "liveCall.summary": "{lines} लाइन",
  "liveCall.open": "ट्रांसक्रिप्ट खोलें",
  "liveCall.close": "ट्रांसक्रिप्ट समेटें",
  "liveCall.callAgain": "फिर से कॉल करें",
  "liveCall.copy": "ट्रांसक्रिप्ट कॉपी करें",
  "liveCall.copied": "कॉपी हो गया",
} satisfies MessageTable;
