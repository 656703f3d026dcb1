import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "还没有机器人。创建你的第一个机器人，开始聊天吧。",
  "app.empty.connecting": "正在连接 Orvane…",
  "app.empty.connectingHint": "网络较慢时需要稍等片刻。如果一直停在这里，请检查网络连接。",
} satisfies MessageTable;
