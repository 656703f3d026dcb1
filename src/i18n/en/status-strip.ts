export const statusStrip = {
  "statusStrip.aria": "Busy bots",
  "statusStrip.needsOne": "{count} needs you",
  "statusStrip.needsMany": "{count} need you",
  "statusStrip.working": "{count} working",
} as const;
