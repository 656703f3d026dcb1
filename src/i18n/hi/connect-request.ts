import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "आपके बॉट",
  "connectRequest.needs": "{name} को इसके लिए {app} चाहिए",
  "connectRequest.signIn":
    "{host} पर साइन इन करें। Orvane आपका पासवर्ड कभी नहीं देखता, और आप “कनेक्ट किए गए ऐप” में कभी भी डिस्कनेक्ट कर सकते हैं।",
  "connectRequest.appPage": "{app} के पेज",
  "connectRequest.connect": "{app} कनेक्ट करें",
  "connectRequest.openAgain": "{app} फिर से खोलें",
  "connectRequest.ready": "भेजने के लिए तैयार",
  "connectRequest.done": "हो गया — इसे आगे बढ़ने को कहें",
} satisfies MessageTable;
