import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "与 {name} 的实时通话 · {minutes} 分钟",
  "liveCall.you": "你",
  "liveCall.toolImage": "{name} 的结果",
  "liveCall.summary": "{lines} 行",
  "liveCall.open": "打开文字记录",
  "liveCall.close": "收起文字记录",
  "liveCall.callAgain": "再次通话",
  "liveCall.copy": "复制文字记录",
  "liveCall.copied": "已复制",
} satisfies MessageTable;
