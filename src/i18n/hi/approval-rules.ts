import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "किसके लिए आपकी हाँ चाहिए",
  "approvalRules.subtitle":
    "कार्रवाई के प्रकार के हिसाब से चुनें। डिफ़ॉल्ट मंज़ूरी के स्तर के अनुसार चलता है; ऑटो में भी {name} कुछ भेजने या मिटाने से पहले आपसे पूछता है।",
  "approvalRules.defaultHint": "मंज़ूरी का स्तर तय करता है: {choice}",
  "approvalRules.default": "डिफ़ॉल्ट · {choice}",
  "approvalRules.choice.ask": "पूछें",
  "approvalRules.choice.allow": "अनुमति दें",
  "approvalRules.choice.block": "ब्लॉक करें",
  "approvalRules.kind.send": "भेजना या पोस्ट करना",
  "approvalRules.kind.delete": "मिटाना",
  "approvalRules.kind.edit": "फ़ाइलें बदलना",
  "approvalRules.kind.run": "कमांड चलाना",
  "approvalRules.kind.web": "वेब खोलना",
  "approvalRules.kind.computer": "इस PC का उपयोग करना",
  "approvalRules.kind.self": "अपना सेटअप बदलना",
  "approvalRules.kind.other": "बाकी सब कुछ",
  "approvalRules.kind.send.detail": "ईमेल, संदेश, पोस्ट, आमंत्रण",
  "approvalRules.kind.delete.detail": "फ़ाइलें, रिकॉर्ड या संदेश हटाना",
  "approvalRules.kind.edit.detail": "इसके कंप्यूटर पर फ़ाइलें लिखना और बदलना",
  "approvalRules.kind.run.detail": "इसके कंप्यूटर पर प्रोग्राम और स्क्रिप्ट",
  "approvalRules.kind.web.detail": "पेज लाना और खोजना",
  "approvalRules.kind.computer.detail": "आपकी अपनी स्क्रीन, फ़ाइलें और ऐप",
  "approvalRules.kind.self.detail": "इसके रूटीन, कौशल, प्रोफ़ाइल और मॉडल",
  "approvalRules.kind.other.detail": "जो इनमें से किसी में नहीं आता",
} satisfies MessageTable;
