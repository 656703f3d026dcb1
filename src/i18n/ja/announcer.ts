import type { MessageTable } from "../en";

export const announcer = {
  "announcer.asks": "{name} が尋ねています：{ask}",
  "announcer.mayItGoAhead": "進めてよいですか？",
  "announcer.waiting": "{name} があなたの対応を待っています。",
  "announcer.replied": "{name} が返信しました。",
} satisfies MessageTable;
