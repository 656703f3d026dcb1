import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "छोटा करें",
  "window.maximize": "बड़ा करें",
  "window.restore": "पहले जैसा करें",
  "window.close": "बंद करें",
} satisfies MessageTable;
