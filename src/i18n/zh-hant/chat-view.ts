import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "新訊息",
  "chatView.newMessagesAria": "新訊息",
  "chatView.stopped": "已停止",
  "chatView.error.details": "詳細資訊",
  "chatView.error.unreachable": "無法連線到 Orvane。請檢查網路連線後再試一次。",
  "chatView.error.rateLimited": "目前請求過多。請稍候再試。",
  "chatView.error.busy": "服務忙碌中。請稍後再試。",
  "chatView.error.connection": "連線已中斷。請再試一次。",
  "chatView.error.timeout": "花費時間過長。請再試一次。",
  "chatView.error.access": "存取遭拒。請檢查登入狀態後再試一次。",
  "chatView.error.notFound": "找不到。可能已被移除。",
  "chatView.error.tooLarge": "內容過大，無法傳送。",
  "chatView.error.server": "對方服務發生錯誤。請再試一次。",
  "chatView.error.generic": "發生錯誤。請再試一次。",
} satisfies MessageTable;
