import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "與 {name} 的即時通話 · {minutes} 分鐘",
  "liveCall.you": "你",
  "liveCall.toolImage": "{name} 的結果",
  "liveCall.summary": "{lines} 行",
  "liveCall.open": "開啟逐字稿",
  "liveCall.close": "收合逐字稿",
  "liveCall.callAgain": "再次通話",
  "liveCall.copy": "複製逐字稿",
  "liveCall.copied": "已複製",
} satisfies MessageTable;
