import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "該對話串已不存在。",
  "thread.goneShowing": "該對話串已不存在，改為顯示 {name}。",
  "thread.deletedElsewhere": "這個對話串已在別處刪除",
  "thread.unsentKept": "你尚未傳送的內容現在位於訊息框中。",
} satisfies MessageTable;
