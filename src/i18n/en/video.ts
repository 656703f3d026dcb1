export const video = {
  "video.play": "",
  "video.fullscreen": "",
  "video.unavailable": " · ",
} as const;
