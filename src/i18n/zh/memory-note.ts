import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "已存入记忆",
  "memoryNote.forgetHint": "——如果不该保留，请输入 /forget",
} satisfies MessageTable;
