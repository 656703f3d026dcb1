export const thread = {
  "thread.gone": "",
  "thread.goneShowing": "",
} as const;
