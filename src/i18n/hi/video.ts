import type { MessageTable } from "../en";

export const video = {
  "video.play": "वीडियो चलाएँ",
  "video.fullscreen": "फ़ुल स्क्रीन",
  "video.unavailable": "वीडियो उपलब्ध नहीं है",
} satisfies MessageTable;
