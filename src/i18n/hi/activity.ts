import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · गतिविधि",
  "activity.show": "गतिविधि दिखाएँ",
  "activity.close": "गतिविधि बंद करें",
  "activity.empty": "अभी कुछ नहीं है। बॉट के काम करते ही उसके कदम यहाँ लाइव दिखते हैं।",
} satisfies MessageTable;
