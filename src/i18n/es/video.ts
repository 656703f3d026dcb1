import type { MessageTable } from "../en";

export const video = {
  "video.play": "Reproducir vídeo",
  "video.fullscreen": "Pantalla completa",
  "video.unavailable": "Vídeo no disponible",
} satisfies MessageTable;
