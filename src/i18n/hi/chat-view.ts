import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "नया",
  "chatView.newMessagesAria": "नए संदेश",
  "chatView.stopped": "रोका गया",
  "chatView.error.details": "विवरण",
  "chatView.error.unreachable": "Orvane तक नहीं पहुँच सके। अपना कनेक्शन जाँचें, फिर से कोशिश करें।",
  "chatView.error.rateLimited": "अभी बहुत ज़्यादा अनुरोध हैं। थोड़ा रुकें, फिर से कोशिश करें।",
  "chatView.error.busy": "सेवा अभी व्यस्त है। थोड़ी देर में फिर से कोशिश करें।",
  "chatView.error.connection": "कनेक्शन टूट गया। फिर से कोशिश करें।",
  "chatView.error.timeout": "इसमें बहुत समय लगा। फिर से कोशिश करें।",
  "chatView.error.access": "पहुँच नहीं मिली। साइन-इन जाँचें, फिर से कोशिश करें।",
  "chatView.error.notFound": "यह नहीं मिला। हो सकता है इसे हटा दिया गया हो।",
  "chatView.error.tooLarge": "यह भेजने के लिए बहुत बड़ा है।",
  "chatView.error.server": "दूसरी ओर कुछ गड़बड़ हुई। फिर से कोशिश करें।",
  "chatView.error.generic": "कुछ गड़बड़ हुई। फिर से कोशिश करें।",
} satisfies MessageTable;
