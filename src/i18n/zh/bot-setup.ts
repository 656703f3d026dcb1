import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "设置建议",
  "botSetup.optional": "自定义此机器人的可选方式。你现在就可以开始聊天。",
  "botSetup.withBot": "与机器人一起设置",
  "botSetup.help": "它会问几个问题，帮你完成设置。",
} satisfies MessageTable;
