import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "सहेजे गए साइन इन",
  "signIns.open": "साइन इन करें, फिर उसे सहेजे रखने के लिए वह विंडो बंद करें",
  "signIns.error": "इसे खोला नहीं जा सका: {error}",
  "signIns.signedIn": "साइन इन है: {sites}",
  "signIns.empty": "एक बार साइन इन करें; बॉट साइन इन की हुई स्थिति में शुरू होते हैं। वे आपका पासवर्ड कभी नहीं देखते",
  "signIns.clearHint": "सहेजे गए सभी साइन इन भूल जाएँ",
  "signIns.clear": "साफ़ करें",
  "signIns.show": "दिखाएँ",
  "signIns.add": "जोड़ें",
  "signIns.signIn": "साइन इन करें",
} satisfies MessageTable;
