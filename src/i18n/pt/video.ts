import type { MessageTable } from "../en";

export const video = {
  "video.play": "Reproduzir vídeo",
  "video.fullscreen": "Tela cheia",
  "video.unavailable": "Vídeo indisponível",
} satisfies MessageTable;
