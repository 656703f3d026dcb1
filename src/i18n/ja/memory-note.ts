import type { MessageTable } from "../en";

export const memoryNote = {
  "memoryNote.saved": "メモリーに保存しました",
  "memoryNote.forgetHint": "（残したくない場合は /forget と伝えてください）",
} satisfies MessageTable;
