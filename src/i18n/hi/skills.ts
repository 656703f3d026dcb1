import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn": "बॉट के सत्यापन रन को “सत्यापन” कार्ड से कौशल के रूप में सहेजें या नीचे कोई कौशल इंपोर्ट करें।",
  "skills.learned.hintOff": "कौशल बनाना बंद है, पर जो कौशल आप पहले चालू कर चुके हैं वे यहाँ आपके नियंत्रण में रहते हैं।",
} satisfies MessageTable;
