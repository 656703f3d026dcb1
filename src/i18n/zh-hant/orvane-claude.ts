import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb": "Claude 訂閱：請在網頁上為這個工作階段登入 Claude，即可在這裡使用你的 Claude 模型。",
} satisfies MessageTable;
