import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "कंप्यूटर",
  "peek.working": "काम चल रहा है…",
  "peek.larger": "स्क्रीन बड़ी दिखाएँ",
  "peek.smaller": "स्क्रीन छोटी दिखाएँ",
  "peek.screenAlt": "बॉट की स्क्रीन",
} satisfies MessageTable;
