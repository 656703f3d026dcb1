import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies": "匯入的機器人和團隊會新增為新的複本；名稱重複時會加上編號。",
  "teamImport.newSection": "為 {name} 新增一個團隊。現有的團隊維持不變；名稱重複時會加上編號。",
} satisfies MessageTable;
