import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies": "导入的机器人和团队会作为新副本添加；重名时会加上编号。",
  "teamImport.newSection": "为 {name} 添加一个新团队。现有团队保持不变；重名时会加上编号。",
} satisfies MessageTable;
