import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "最小化",
  "window.maximize": "最大化",
  "window.restore": "还原",
  "window.close": "关闭",
  "window.mode.orvane": "你的机器人、会话和群聊",
  "window.mode.code": "这台电脑上的编程智能体",
  "window.mode.design": "智能体可以编辑的画板",
  "window.mode.switch": "在 {names} 之间切换",
  "window.mode.codeWaits": "Code 中有一个聊天在等你",
  "window.mode.codeNews": "Code 中有一个聊天有新消息",
} satisfies MessageTable;
