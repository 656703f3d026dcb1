import type { MessageTable } from "../en";

export const needsYou = {
  "needsYou.empty": "अभी आपकी ज़रूरत नहीं है। आपके बॉट सब सँभाल रहे हैं।",
  "needsYou.approvals": "मंज़ूरियाँ",
  "needsYou.denyAria": "अस्वीकार करें: {title}",
  "needsYou.allowAria": "अनुमति दें: {title}",
  "needsYou.failedRuns": "रूटीन जो नहीं चले",
  "needsYou.missed": "समय छूट गया",
  "needsYou.failed": "विफल",
  "needsYou.waiting": "आपके जवाब का इंतज़ार",
} satisfies MessageTable;
