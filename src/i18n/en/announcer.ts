export const announcer = {
  "announcer.asks": "{name} asks: {ask}",
  "announcer.mayItGoAhead": "may it go ahead?",
  "announcer.waiting": "{name} is waiting on you.",
  "announcer.replied": "{name} replied.",
} as const;
