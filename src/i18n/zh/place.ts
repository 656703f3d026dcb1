import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "云端电脑",
  "place.vm": "本地虚拟机",
  "place.local": "这台电脑",
  "place.browser": "浏览器",
  "place.auto": "自动",
  "place.off": "关闭",
  "place.chipTitle": "此会话在哪里工作",
  "place.chipAria": "此会话的工作位置：{place}",
  "place.pinnedHere": "为此会话单独设置",
  "place.fromBot": "由机器人设置",
  "place.live": "正在使用",
  "place.busy": "请等当前这一轮结束后再更改。",
  "place.offHint": "此机器人不使用电脑工作。可在它的设置中更改。",
  "place.followBot": "与机器人相同",
  "place.followBotDetail": "使用机器人自己的设置（目前：{place}）",
  "place.unavailable": "尚未设置",
  "place.pinnedNote": "此对话固定使用：{place}。可在消息输入框处更改。",
} satisfies MessageTable;
