import type { MessageTable } from "../en";

export const video = {
  "video.play": "Відтворити відео",
  "video.fullscreen": "На весь екран",
  "video.unavailable": "Відео недоступне",
} satisfies MessageTable;
