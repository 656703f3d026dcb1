import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "設定建議",
  "botSetup.optional": "自訂此機器人的選用方式。你現在就可以開始聊天。",
  "botSetup.withBot": "與機器人一起設定",
  "botSetup.help": "它會問幾個問題，協助你完成設定。",
} satisfies MessageTable;
