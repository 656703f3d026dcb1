import type { MessageTable } from "../en";

export const organization = {
  "organization.additive": "कंपनी के मॉडल आपके मौजूदा निजी और लोकल मॉडल के साथ जोड़े जाते हैं। वे मॉडल और खाते उपलब्ध रहते हैं।",
  "organization.privacy":
    "कनेक्ट करने से आपका चैट इतिहास अपलोड नहीं होता। कंपनी के मॉडल को भेजे गए अनुरोध आपके संगठन के गेटवे से होकर जाते हैं।",
  "organization.zoravarOnly": "संगठन को इस कंप्यूटर पर डेस्कटॉप ऐप में कनेक्ट करें।",
  "organization.loading": "संगठन का कनेक्शन लोड हो रहा है…",
  "organization.loadFailed": "संगठन का कनेक्शन लोड नहीं हो सका। “रीफ़्रेश करें” आज़माएँ।",
  "organization.actionFailed": "यह कार्रवाई पूरी नहीं हो सकी। कनेक्शन रीफ़्रेश करके फिर से कोशिश करें।",
  "organization.signInHelp": "अपने ब्राउज़र में सुरक्षित रूप से साइन इन करने के लिए अपने काम के ईमेल का उपयोग करें।",
  "organization.address": "एडमिन पोर्टल का कस्टम URL",
  "organization.signIn": "अपने संगठन से साइन इन करें",
  "organization.working": "ब्राउज़र खुल रहा है…",
  "organization.advanced": "उन्नत",
  "organization.advancedHelp": "कस्टम पते का उपयोग तभी करें जब वह आपके संगठन ने दिया हो।",
  "organization.browserConsent": "अपने ब्राउज़र में साइन इन पूरा करें। पूरा होते ही Orvane Zoravar अपने-आप कनेक्ट हो जाएगा।",
  "organization.customSignIn": "कस्टम एडमिन में साइन इन करें",
  "organization.securityDetails": "सुरक्षा का विवरण",
  "organization.securityDetailsHelp": "आप इस कोड को अपने ब्राउज़र में दिख रहे कोड से मिला सकते हैं।",
  "organization.code": "पुष्टि कोड",
  "organization.cancel": "साइन इन रद्द करें",
  "organization.reauth":
    "कंपनी के एक्सेस के लिए फिर से साइन इन करना होगा। नीचे डिस्कनेक्ट करें, फिर दोबारा साइन इन करें। निजी और लोकल मॉडल अब भी उपलब्ध हैं।",
  "organization.modelHelp":
    "संगठन के एक्सेस का उपयोग करने के लिए मॉडल पिकर में कंपनी वाली एंट्री चुनें। कंपनी के मॉडल का एक्सेस आपका संगठन मैनेज करता है।",
  "organization.managedEngine":
    "यह कंपनी कनेक्शन आपका संगठन मैनेज करता है। इसे रीफ़्रेश या डिस्कनेक्ट करने के लिए सेटिंग्स → संगठन खोलें। आपके निजी प्रदाता खाते अलग हैं।",
  "organization.engineUnavailable":
    "कंपनी का एक्सेस उपलब्ध नहीं है। अपने संगठन का कनेक्शन और उससे मेल खाते निजी इंजन का इंस्टॉलेशन जाँचें; यहाँ किसी निजी खाते में साइन इन न करें।",
  "organization.modelCount": "मंज़ूर किए गए मॉडल: {count}",
  "organization.notConfigured": "कॉन्फ़िगर नहीं है",
  "organization.noModels": "अभी कंपनी का कोई मॉडल उपलब्ध नहीं है। अपने संगठन के एडमिन से एक्सेस कॉन्फ़िगर करने को कहें।",
  "organization.disconnectTitle": "संगठन डिस्कनेक्ट करें?",
  "organization.disconnectWarning":
    "इससे इस कंप्यूटर से कंपनी का एक्सेस हट जाता है और कंपनी के चल रहे टर्न रुक जाते हैं। आपकी चैट, निजी खाते और लोकल मॉडल बने रहते हैं। कंपनी के टर्न निजी बिलिंग पर नहीं जाएँगे।",
  "organization.keepConnection": "कनेक्शन रखें",
  "organization.disconnectConfirm": "संगठन से डिस्कनेक्ट करें",
  "organization.disconnect": "डिस्कनेक्ट करें…",
  "organization.refresh": "रीफ़्रेश करें",
  "organization.unavailable": "संगठन का एक्सेस अभी उपलब्ध नहीं है। आपके निजी और लोकल मॉडल नहीं बदले हैं।",
  "organization.expires": "{date} को समाप्त होगा",
} satisfies MessageTable;
