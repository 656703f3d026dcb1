import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} पूछता है: {ask}",
  "announcer.mayItGoAhead": "क्या यह आगे बढ़े?",
  "announcer.waiting": "{name} आपका इंतज़ार कर रहा है।",
  "announcer.replied": "{name} ने जवाब दिया।",
} satisfies MessageTable;
