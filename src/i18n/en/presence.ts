export const presence = {
  "presence.failed": "Last run failed",
  "presence.ready": "Ready",
} as const;
