import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} 询问：{ask}",
  "announcer.mayItGoAhead": "可以继续吗？",
  "announcer.waiting": "{name} 正在等你。",
  "announcer.replied": "{name} 已回复。",
} satisfies MessageTable;
