import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "雲端電腦",
  "place.vm": "本機虛擬機器",
  "place.local": "這台電腦",
  "place.browser": "瀏覽器",
  "place.auto": "自動",
  "place.off": "關閉",
  "place.chipTitle": "這個對話串在哪裡工作",
  "place.chipAria": "這個對話串的工作位置：{place}",
  "place.pinnedHere": "為這個對話串設定",
  "place.fromBot": "由機器人設定",
  "place.live": "正在使用",
  "place.busy": "請等目前的回合結束後再變更。",
  "place.offHint": "此機器人不使用電腦工作。可在它的設定中變更。",
  "place.followBot": "與機器人相同",
  "place.followBotDetail": "使用機器人自己的設定（目前：{place}）",
  "place.unavailable": "尚未設定",
  "place.pinnedNote": "這段對話固定使用：{place}。可在訊息輸入框變更。",
} satisfies MessageTable;
