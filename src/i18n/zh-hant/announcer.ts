import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} 詢問：{ask}",
  "announcer.mayItGoAhead": "可以繼續嗎？",
  "announcer.waiting": "{name} 正在等你。",
  "announcer.replied": "{name} 已回覆。",
} satisfies MessageTable;
