import type { MessageTable } from "../en";

export const faceToFace = {
  "faceToFace.withName": "{name} से लाइव बात करें",
  "faceToFace.button": "लाइव",
  "faceToFace.holdToTalk": "बोलने के लिए दबाए रखें",
  "faceToFace.interrupt": "इसे बोलने से रोकने के लिए टैप करें",
  "faceToFace.fallback": "Sonvik के प्लेयर को इस ऐप में अभी अनुमति नहीं है, इसलिए यह कॉल Sonvik के टूल के बिना चलती है।",
  "faceToFace.muteFailed": "माइक्रोफ़ोन बदला नहीं जा सका। फिर से कोशिश करें।",
  "faceToFace.talkFailed": "दबाकर बोलना काम नहीं किया। फिर से कोशिश करें।",
  "faceToFace.connecting": "कनेक्ट हो रहा है…",
  "faceToFace.notConnected": "कनेक्ट नहीं है",
  "faceToFace.speaking": "बोल रहा है",
  "faceToFace.listening": "सुन रहा है",
  "faceToFace.youreTalking": "आप बोल रहे हैं",
  "faceToFace.muted": "म्यूट है",
  "faceToFace.saving": "कॉल सहेजी जा रही है…",
  "faceToFace.end": "खत्म करें",
  "faceToFace.endHint": "कॉल खत्म करें (Esc)",
  "faceToFace.endCall": "कॉल खत्म करें",
  "faceToFace.mute": "म्यूट करें",
  "faceToFace.unmute": "अनम्यूट करें",
  "faceToFace.micBlocked":
    "Orvane आपके माइक्रोफ़ोन का उपयोग नहीं कर सकता। अपने कंप्यूटर की गोपनीयता सेटिंग में अनुमति दें, फिर दोबारा कोशिश करें।",
  "faceToFace.micBlockedPhone":
    "Orvane आपके माइक्रोफ़ोन का उपयोग नहीं कर सकता। इसे अपने फ़ोन की सेटिंग्स → ऐप → Orvane → अनुमतियाँ में चालू करें, फिर दोबारा कोशिश करें।",
  "faceToFace.tip": "वॉइस कॉल शुरू करने के लिए टैप करें। कॉल काटने पर उसका ब्योरा इसी थ्रेड में आ जाता है।",
  "faceToFace.minimize": "कॉल को छोटा करें",
  "faceToFace.bar": "लाइव · {time} · {name} — लौटने के लिए टैप करें",
  "faceToFace.stop": "रोकें",
  "faceToFace.tapToMute": "म्यूट करने के लिए टैप करें",
  "faceToFace.onlyOnce": "केवल पहली बार। इसके बाद लाइव एक टैप से शुरू होता है।",
  "faceToFace.retryTitle": "Orvane तक पहुँचा नहीं जा सका",
  "faceToFace.retryBody": "आपकी Sonvik कुंजी सुरक्षित है — बस Orvane ने जवाब नहीं दिया। अपना कनेक्शन जाँचें और फिर से कोशिश करें।",
  "faceToFace.retry": "फिर से कोशिश करें",
  "faceToFace.connectTitle": "{name} से लाइव बात करें",
  "faceToFace.connectBody":
    "लाइव आवाज़ Sonvik पर चलती है। इस बॉट के लिए एक बार Sonvik कुंजी कनेक्ट करें, फिर किसी भी थ्रेड से कॉल करें। कॉल काटने पर उसकी ट्रांसक्रिप्ट थ्रेड में आ जाती है।",
} satisfies MessageTable;
