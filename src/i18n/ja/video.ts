import type { MessageTable } from "../en";

export const video = {
  "video.play": "動画を再生",
  "video.fullscreen": "全画面表示",
  "video.unavailable": "動画を利用できません",
} satisfies MessageTable;
