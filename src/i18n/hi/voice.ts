import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "होस्ट · Grok",
  "voice.grok.sharedKey": "Grok वर्कस्पेस की मौजूदा xAI कुंजी का उपयोग करता है।",
  "voice.grok.ready": "xAI कुंजी सहेजी गई है। किस भाषा में बोलना है, यह Grok आपके टेक्स्ट से पहचान लेता है।",
  "voice.grok.missingKey": "Grok की आवाज़ का उपयोग करने के लिए होस्ट पर सेटिंग्स → कनेक्शन में xAI API कुंजी जोड़ें।",
  "voice.start": "वॉइस मैसेज रिकॉर्ड करें",
  "voice.startHint": "बोलने के लिए दबाए रखें या वॉइस मैसेज रिकॉर्ड करने के लिए टैप करें (Ctrl+Shift+D)",
  "voice.send": "वॉइस मैसेज भेजें",
  "voice.sendHint": "यह वॉइस मैसेज भेजें · Esc से यह मिट जाता है",
  "voice.noTranscript": "वॉइस मैसेज (ट्रांसक्रिप्ट नहीं है)",
  "voice.uploadFailed": "रिकॉर्डिंग अपलोड नहीं हो सकी",
  "voice.play": "चलाएँ",
  "voice.playMessage": "रिकॉर्डिंग चलाएँ",
  "voice.pause": "रोकें",
  "voice.position": "प्लेबैक की जगह",
  "voice.unavailable": "रिकॉर्डिंग उपलब्ध नहीं है",
} satisfies MessageTable;
