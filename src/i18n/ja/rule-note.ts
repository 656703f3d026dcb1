import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "先にこのターンを終わらせてください",
  "ruleNote.undoHint": "元の状態に戻すようボットに依頼します",
  "ruleNote.undoSent": "元に戻すよう依頼しました",
} satisfies MessageTable;
