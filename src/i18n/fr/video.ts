import type { MessageTable } from "../en";

export const video = {
  "video.play": "Lire la vidéo",
  "video.fullscreen": "Plein écran",
  "video.unavailable": "Vidéo indisponible",
} satisfies MessageTable;
