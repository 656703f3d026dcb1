export const peek = {
  "peek.computer": "The computer",
  "peek.working": "Working…",
  "peek.larger": "Show the screen larger",
  "peek.smaller": "Show the screen smaller",
  "peek.screenAlt": "The bot's screen",
} as const;
