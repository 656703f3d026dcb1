import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb": "Claude 订阅：请在网页上为此会话登录 Claude，以便在这里使用你的 Claude 模型。",
} satisfies MessageTable;
