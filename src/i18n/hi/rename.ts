import type { MessageTable } from "../en";

export const rename = {
  "rename.aria": "नाम बदलें",
  "rename.named": "{name} का नाम बदलें",
  "rename.agent": "एजेंट का नाम बदलें",
  "rename.doubleClick": "नाम बदलने के लिए डबल-क्लिक करें",
  "rename.cancelHint": "रद्द करें (Esc) — पुराना नाम रखें",
} satisfies MessageTable;
