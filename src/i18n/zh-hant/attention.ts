import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "進行中的對話串",
  "attention.empty": "沒有進行中的對話串",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "釘選",
  "attention.unpin": "取消釘選",
} satisfies MessageTable;
