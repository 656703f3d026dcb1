import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies": "इंपोर्ट किए गए बॉट और टीमें नई कॉपी के रूप में जुड़ते हैं; एक जैसे नामों में नंबर लग जाते हैं।",
  "teamImport.newSection": "{name} के लिए एक नई टीम जोड़ता है। मौजूदा टीमें नहीं बदलतीं; एक जैसे नामों में नंबर लग जाते हैं।",
} satisfies MessageTable;
