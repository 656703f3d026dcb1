import type { MessageTable } from "../en";

export const video = {
  "video.play": "Video abspielen",
  "video.fullscreen": "Vollbild",
  "video.unavailable": "Video nicht verfügbar",
} satisfies MessageTable;
