import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "{name} とのライブ通話 · {minutes} 分",
  "liveCall.you": "あなた",
  "liveCall.toolImage": "{name} の結果",
  "liveCall.summary": "{lines} 行",
  "liveCall.open": "文字起こしを開く",
  "liveCall.close": "文字起こしを折りたたむ",
  "liveCall.callAgain": "もう一度通話する",
  "liveCall.copy": "文字起こしをコピー",
  "liveCall.copied": "コピーしました",
} satisfies MessageTable;
