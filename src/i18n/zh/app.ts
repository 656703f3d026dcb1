import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "还没有机器人。创建你的第一个机器人，开始聊天吧。",
  "app.empty.connecting": "正在连接 Orvane…",
  "app.empty.connectingHint": "网络较慢时需要稍等片刻。如果一直停在这里，请检查网络连接。",
  "app.updated": "Orvane 已更新。请重新加载以继续，未发送的消息会保留。",
  "app.reload": "重新加载",
  "app.partMissing": "无法加载 Orvane 的这一部分。请检查网络连接，或重新加载页面。",
} satisfies MessageTable;
