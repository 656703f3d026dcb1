export const announcer = {
  "announcer.asks": "",
  "announcer.mayItGoAhead": "",
  "announcer.waiting": "",
  "announcer.replied": "",
} as const;
