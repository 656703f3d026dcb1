import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed": "機器人已建立，但無法完整套用其預設組合。請在設定中檢查它的指示：{error}",
  "newBot.intro": "從一份工作開始，或從零開始。之後一切都可以變更。",
  "newBot.blank": "空白機器人",
  "newBot.blankDescription": "沒有預設指示。傳送 /setup 給它，即可確立它的角色。",
} satisfies MessageTable;
