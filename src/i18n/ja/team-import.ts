import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies": "読み込んだボットとチームは新しいコピーとして追加され、重複する名前には番号が付きます。",
  "teamImport.newSection":
    "{name} 用の新しいチームを追加します。既存のチームは変わらず、重複する名前には番号が付きます。",
} satisfies MessageTable;
