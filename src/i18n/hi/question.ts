import type { MessageTable } from "../en";

export const question = {
  "question.card.named": "{name} पूछ रहा है",
  "question.card.title": "आपका बॉट पूछ रहा है",
  "question.tab.numbered": "प्रश्न {index}",
  "question.progress": "{count} में से {answered} के उत्तर दिए गए",
  "question.multiHint": "जो भी लागू हों, सभी चुनें",
  "question.other": "कुछ और",
  "question.otherPlaceholder": "अपना उत्तर लिखें…",
  "question.submit": "उत्तर भेजें",
  "question.submitAll": "उत्तर भेजें",
  "question.status.answered": "उत्तर दिया गया",
  "question.status.waiting": "आपके उत्तर का इंतज़ार",
  "question.aria.card": "आपके बॉट के प्रश्न",
  "question.aria.tabs": "प्रश्न",
  "question.title": "एजेंट का एक सवाल है",
  "question.skip": "छोड़ें",
} satisfies MessageTable;
