export const window = {
  "window.minimize": "",
  "window.maximize": "",
  "window.restore": "",
  "window.close": "",
} as const;
