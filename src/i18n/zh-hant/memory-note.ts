import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "已存入記憶",
  "memoryNote.forgetHint": "如果不該保留，請輸入 /forget",
} satisfies MessageTable;
