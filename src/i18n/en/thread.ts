export const thread = {
  "thread.gone": "That thread is no longer here.",
  "thread.goneShowing": "That thread is no longer here. Showing {name} instead.",
} as const;
