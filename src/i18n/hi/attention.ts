import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "सक्रिय थ्रेड",
  "attention.empty": "कोई सक्रिय थ्रेड नहीं",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "पिन करें",
  "attention.unpin": "अनपिन करें",
} satisfies MessageTable;
