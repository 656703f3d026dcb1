import type { MessageTable } from "../en";

export const quick = {
  "quick.title": "बातचीत बदलें",
  "quick.placeholder": "किसी बॉट या टीम पर जाएँ…",
  "quick.none": "कोई बातचीत मेल नहीं खाती।",
  "quick.empty": "अभी कोई संदेश नहीं",
  "quick.you": "आप",
  "quick.hint": "चुनने के लिए ↑↓←→ · खोलने के लिए Enter · बंद करने के लिए Esc",
} satisfies MessageTable;
