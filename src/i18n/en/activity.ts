export const activity = {
  "activity.title": "{name} · activity",
  "activity.show": "Show activity",
  "activity.close": "Close activity",
  "activity.empty": "Nothing yet. Steps appear here live as the bot works.",
} as const;
