import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "अभी कोई बॉट नहीं है। चैट शुरू करने के लिए अपना पहला बॉट बनाएँ।",
  "app.empty.connecting": "Orvane से कनेक्ट हो रहा है…",
  "app.empty.connectingHint": "धीमे कनेक्शन पर इसमें थोड़ा समय लगता है। अगर यह यहीं अटका रहे, तो अपना इंटरनेट जाँचें।",
  "app.updated": "Orvane अपडेट हो गया है। जारी रखने के लिए पेज फिर से लोड करें। आपके न भेजे गए संदेश सुरक्षित रहेंगे।",
  "app.reload": "फिर से लोड करें",
  "app.partMissing": "Orvane का यह हिस्सा लोड नहीं हो सका। अपना कनेक्शन जाँचें या पेज फिर से लोड करें।",
} satisfies MessageTable;
