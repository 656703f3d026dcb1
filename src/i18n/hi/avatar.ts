import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "क्लासिक या प्लश सभी बॉट के लिए यहाँ सेट किया जाता है:",
  "avatar.styleNoteLink": "रूप-रंग",
} satisfies MessageTable;
