export const video = {
  "video.play": "Play video",
  "video.fullscreen": "Full screen",
  "video.unavailable": "Video unavailable",
} as const;
