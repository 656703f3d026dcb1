export const avatar = {
  "avatar.styleNote": "Classic or Plush is set for all bots in",
  "avatar.styleNoteLink": "Appearance",
} as const;
