import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed": "机器人已创建，但未能完整应用其预设。请在设置中检查它的指令：{error}",
  "newBot.intro": "从一份工作开始，或从零开始。之后一切都可以更改。",
  "newBot.blank": "空白机器人",
  "newBot.blankDescription": "没有预设指令。向它发送 /setup 来确定它的角色。",
} satisfies MessageTable;
