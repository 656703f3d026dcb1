import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "अटकाव हटाएँ",
  "kick.hint": "अटक गया? यह टर्न रोकें, बॉट के कंप्यूटर से फिर से कनेक्ट करें और थ्रेड दोबारा लोड करें",
  "kick.working": "अटकाव हट रहा है…",
  "kick.reconnected": "फिर से कनेक्ट हो गया",
  "kick.restarted": "कंप्यूटर रीस्टार्ट हो रहा है",
  "kick.failed": "अटकाव नहीं हटा",
} satisfies MessageTable;
