import type { MessageTable } from "../en";

export const app = {
  "app.empty.noBots": "अभी कोई बॉट नहीं है। चैट शुरू करने के लिए अपना पहला बॉट बनाएँ।",
  "app.empty.connecting": "Orvane से कनेक्ट हो रहा है…",
  "app.empty.connectingHint": "धीमे कनेक्शन पर इसमें थोड़ा समय लगता है। अगर यह यहीं अटका रहे, तो अपना इंटरनेट जाँचें।",
} satisfies MessageTable;
