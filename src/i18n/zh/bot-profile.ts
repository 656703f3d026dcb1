import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "{name} 的资料",
  "botProfile.looksAfter": "负责",
  "botProfile.newThread": "新建会话",
  "botProfile.responsibilities": "职责",
  "botProfile.responsibilitiesDetail": "目标、时间安排，以及什么会唤醒它",
  "botProfile.kick": "唤醒",
  "botProfile.kickDetail": "卡住了？停止本轮并重新连接",
  "botProfile.allSettings": "所有设置",
} satisfies MessageTable;
