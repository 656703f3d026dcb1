import type { MessageTable } from "../en";

export const video = {
  "video.play": "播放视频",
  "video.fullscreen": "全屏",
  "video.unavailable": "视频不可用",
} satisfies MessageTable;
