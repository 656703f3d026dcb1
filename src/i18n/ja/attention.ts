import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "進行中のスレッド",
  "attention.empty": "進行中のスレッドはありません",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "ピン留め",
  "attention.unpin": "ピン留めを外す",
} satisfies MessageTable;
