import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "अटकाव दूर करें",
  "kick.hint": "अटक गया? यह टर्न रोकें, बॉट के कंप्यूटर से फिर से कनेक्ट करें और थ्रेड दोबारा लोड करें",
  "kick.working": "अटकाव दूर किया जा रहा है…",
  "kick.reconnected": "फिर से कनेक्ट हो गया",
  "kick.restarted": "कंप्यूटर रीस्टार्ट हो रहा है",
  "kick.failed": "अटकाव दूर नहीं हुआ",
} satisfies MessageTable;
