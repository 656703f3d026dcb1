export const group = {
  "group.exchange": "",
} as const;
