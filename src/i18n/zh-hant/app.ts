import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "還沒有機器人。建立你的第一個機器人，開始聊天吧。",
  "app.empty.connecting": "正在連線到 Orvane…",
  "app.empty.connectingHint": "網路較慢時需要稍候片刻。如果一直停在這裡，請檢查網路連線。",
  "app.updated": "Orvane 已更新。請重新載入以繼續，未傳送的訊息會保留。",
  "app.reload": "重新載入",
  "app.partMissing": "無法載入 Orvane 的這個部分。請檢查網路連線，或重新載入頁面。",
} satisfies MessageTable;
