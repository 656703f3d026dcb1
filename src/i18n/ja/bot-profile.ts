import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "{name} のプロフィール",
  "botProfile.looksAfter": "担当していること",
  "botProfile.newThread": "新しいスレッド",
  "botProfile.responsibilities": "担当業務",
  "botProfile.responsibilitiesDetail": "目標、スケジュール、起動のきっかけ",
  "botProfile.kick": "復旧する",
  "botProfile.kickDetail": "動かなくなったら、このターンを停止して再接続します",
  "botProfile.allSettings": "すべての設定",
} satisfies MessageTable;
