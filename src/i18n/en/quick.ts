export const quick = {
  "quick.title": "Switch conversation",
  "quick.placeholder": "Jump to a bot or team…",
  "quick.none": "No conversation matches.",
  "quick.empty": "No messages yet",
  "quick.you": "You",
  "quick.hint": "↑↓←→ to move · Enter to open · Esc to close",
} as const;
