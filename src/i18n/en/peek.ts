export const peek = {
  "peek.computer": "The computer",
  "peek.working": "Working…",
  "peek.larger": "Show the screen larger",
  "peek.smaller": "",
  "peek.screenAlt": "",
} as const;
