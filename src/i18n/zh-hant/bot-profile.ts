import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "{name} 的個人資料",
  "botProfile.looksAfter": "負責",
  "botProfile.newThread": "新增對話串",
  "botProfile.responsibilities": "職責",
  "botProfile.responsibilitiesDetail": "目標、排程，以及什麼會喚醒它",
  "botProfile.kick": "喚醒",
  "botProfile.kickDetail": "卡住了嗎？停止這個回合並重新連線",
  "botProfile.allSettings": "所有設定",
} satisfies MessageTable;
