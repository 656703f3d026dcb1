import type { MessageTable } from "../en";

export const kick = {
  "kick.label": "復旧する",
  "kick.hint": "動かなくなったら：このターンを停止し、ボットのコンピューターに再接続して、スレッドを再読み込みします",
  "kick.working": "復旧しています…",
  "kick.reconnected": "再接続しました",
  "kick.restarted": "コンピューターを再起動しています",
  "kick.failed": "復旧できませんでした",
} satisfies MessageTable;
