import type { MessageTable } from "../en";

export const video = {
  "video.play": "播放影片",
  "video.fullscreen": "全螢幕",
  "video.unavailable": "無法播放影片",
} satisfies MessageTable;
