import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn": "從「驗證」卡片將機器人的驗證過程儲存為技能，或在下方匯入一項。",
  "skills.learned.hintOff": "技能撰寫已關閉，但你已啟用的技能仍可在這裡管理。",
} satisfies MessageTable;
