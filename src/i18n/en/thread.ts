export const thread = {
  "thread.gone": "That thread is no longer here.",
  "thread.goneShowing": "That thread is no longer here. Showing {name} instead.",
  "thread.deletedElsewhere": "This thread was deleted elsewhere",
  "thread.unsentKept": "What you had not sent is now in the message box.",
} as const;
