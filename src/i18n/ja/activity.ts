import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · アクティビティ",
  "activity.show": "アクティビティを表示",
  "activity.close": "アクティビティを閉じる",
  "activity.empty": "まだ何もありません。ボットが作業を始めると、ここにステップがリアルタイムで表示されます。",
} satisfies MessageTable;
