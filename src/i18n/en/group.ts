export const group = {
  "group.exchange": "{count} messages with {bots} bots",
} as const;
