import type { MessageTable } from "../en";

export const companyBackup = {
  "companyBackup.title": "कंपनी के क्लाउड बैकअप",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "आपके स्नैपशॉट केवल आपके साइन इन किए हुए कंपनी खाते को, आपके सभी कनेक्टेड कंप्यूटर पर उपलब्ध हैं। दूसरे सदस्य उन्हें बहाल नहीं कर सकते। स्वचालित बैकअप तब तक बंद रहते हैं जब तक आप उन्हें चालू नहीं करते।",
  "companyBackup.managedEncryption":
    "बैकअप के पासवर्ड की ज़रूरत नहीं है। आर्काइव एन्क्रिप्टेड रहते हैं और एन्क्रिप्शन कुंजियों को बैकअप सेवा सुरक्षित रखती है। यह एन्क्रिप्शन सेवा मैनेज करती है; यह एंड-टू-एंड एन्क्रिप्शन नहीं है।",
  "companyBackup.managedUploadWarning":
    "ठीक इसी मौजूदा वर्कस्पेस की एन्क्रिप्टेड कॉपी अपने {organization} खाते ({email}) में अपलोड करें? इसमें निजी बातचीत और फ़ाइलें हो सकती हैं। तभी आगे बढ़ें जब आप इस वर्कस्पेस को वहाँ रखना चाहते हों।",
  "companyBackup.managedPrivacy":
    "चैट, ड्राफ़्ट और यूज़र फ़ाइलों से संवेदनशील जानकारी अपने-आप नहीं हटाई जाती और उनमें पेस्ट की गई गोपनीय चीज़ें हो सकती हैं। केवल उसी डेटा का बैकअप लें जिसे आप इस सेवा में रखना चाहते हैं।",
  "companyBackup.daily": "रोज़ के बैकअप",
  "companyBackup.enableSchedule": "रोज़ के बैकअप चालू करें",
  "companyBackup.scheduleHelp":
    "दिन में एक बार, जब इस ऐप की विंडो खुली हो। व्यस्त वर्कस्पेस इंतज़ार करते हैं; छूटे हुए दिनों के बैकअप बाद में नहीं बनते।",
  "companyBackup.scheduleWarning":
    "ठीक इसी मौजूदा वर्कस्पेस की एन्क्रिप्टेड कॉपी 24 घंटे बाद से आपके {organization} खाते ({email}) में अपने-आप अपलोड होने लगेगी। इसमें आगे के बदलाव भी शामिल हैं और निजी बातचीत और फ़ाइलें हो सकती हैं। इससे काम के लिए कोई अलग वर्कस्पेस नहीं बनता।",
  "companyBackup.schedulePassword": "रोज़ के बैकअप का पासवर्ड",
  "companyBackup.included": "क्या शामिल है और क्या नहीं?",
  "companyBackup.scheduleConsent":
    "मेरी सहमति है कि इस वर्कस्पेस का, आगे इसमें आने वाले निजी डेटा सहित, हर दिन इस कंपनी खाते में बैकअप लिया जाए।",
  "companyBackup.scheduleFailed":
    "रोज़ के बैकअप की सेटिंग सहेजी नहीं जा सकी। अपने सिस्टम का कीचेन अनलॉक करें और कंपनी का कनेक्शन जाँचें, फिर दोबारा कोशिश करें।",
  "companyBackup.nextBackup": "अगली कोशिश: {date}",
  "companyBackup.lastScheduledBackup": "पिछला शेड्यूल किया गया बैकअप: {date}",
  "companyBackup.create": "इस वर्कस्पेस का बैकअप लें",
  "companyBackup.restore": "यह बैकअप बहाल करें",
  "companyBackup.delete": "क्लाउड बैकअप मिटाएँ",
  "companyBackup.refresh": "क्लाउड बैकअप रीफ़्रेश करें",
  "companyBackup.cancel": "रद्द करें",
  "companyBackup.cancelTransfer": "ट्रांसफ़र रद्द करें",
  "companyBackup.loading": "आपके क्लाउड बैकअप लोड हो रहे हैं…",
  "companyBackup.working": "आपके क्लाउड बैकअप पर काम चल रहा है…",
  "companyBackup.loadFailed": "क्लाउड बैकअप लोड नहीं हो सके। अपनी कंपनी का कनेक्शन जाँचें, फिर रीफ़्रेश करें।",
  "companyBackup.actionFailed":
    "बैकअप का यह काम पूरा नहीं हो सका। फिर से कोशिश करने से पहले पासवर्ड, डिस्क की खाली जगह और कंपनी का कनेक्शन जाँचें।",
  "companyBackup.restoreFailed":
    "यह पुष्टि नहीं हो सकी कि वर्कस्पेस बदला गया या नहीं। फिर से कोशिश करने से पहले लोकल बैकअप की स्थिति देखें; अगर बदलाव पहले से तैयार है, तो ऐप को पूरी तरह बंद करके फिर से खोलें।",
  "companyBackup.quota": "{total} में से {used} उपयोग में या आरक्षित · सफल बैकअप के बाद ज़्यादा से ज़्यादा {count} स्नैपशॉट रखे जाते हैं।",
  "companyBackup.pending": "अधूरे अपलोड या सफ़ाई के काम: {count}। केवल पूरे हो चुके और जाँचे हुए स्नैपशॉट ही बहाल किए जा सकते हैं।",
  "companyBackup.empty": "अभी कोई क्लाउड बैकअप पूरा नहीं हुआ है।",
  "companyBackup.unknownDate": "तारीख उपलब्ध नहीं",
  "companyBackup.uploadWarning":
    "इस वर्कस्पेस की एन्क्रिप्टेड कॉपी अपने {organization} खाते ({email}) में अपलोड करें? इसमें निजी बातचीत और फ़ाइलें हो सकती हैं।",
  "companyBackup.previewHelp":
    "पहले यह एन्क्रिप्टेड बैकअप डाउनलोड करें, जाँचें और इसका पूर्वावलोकन देखें। जब तक आप पूर्वावलोकन देखकर REPLACE टाइप नहीं करते, आपका मौजूदा वर्कस्पेस नहीं बदला जाता।",
  "companyBackup.deleteWarning":
    "केवल ऊपर दिखाया गया क्लाउड आर्काइव हमेशा के लिए मिटाएँ। आपका मौजूदा वर्कस्पेस और दूसरे स्नैपशॉट नहीं बदलते। यह क्लाउड कॉपी वापस नहीं लाई जा सकती।",
  "companyBackup.confirmDelete": "पुष्टि के लिए DELETE टाइप करें",
  "companyBackup.progress": "बैकअप ट्रांसफ़र की प्रगति",
  "companyBackup.transferred": "{total} में से {done}",
  "companyBackup.scheduleStatus.off": "बंद — कोई अपलोड शेड्यूल नहीं है।",
  "companyBackup.scheduleStatus.waiting": "चालू — अगले बैकअप का इंतज़ार।",
  "companyBackup.scheduleStatus.running": "आज का एन्क्रिप्टेड बैकअप बन रहा है…",
  "companyBackup.scheduleStatus.paused": "लोकल वर्कस्पेस और कंपनी के कनेक्शन के तैयार होने का इंतज़ार।",
  "companyBackup.scheduleStatus.error": "पिछली कोशिश पूरी नहीं हुई। आपके मौजूदा बैकअप नहीं बदले हैं।",
  "companyBackup.phase.exporting": "एन्क्रिप्टेड बैकअप बन रहा है…",
  "companyBackup.phase.reading": "एन्क्रिप्टेड बैकअप की जाँच हो रही है…",
  "companyBackup.phase.uploading": "एन्क्रिप्टेड बैकअप अपलोड हो रहा है…",
  "companyBackup.phase.completing": "क्लाउड बैकअप को अंतिम रूप दिया जा रहा है…",
  "companyBackup.phase.downloading": "एन्क्रिप्टेड बैकअप डाउनलोड हो रहा है…",
  "companyBackup.phase.validating": "डाउनलोड किए गए बैकअप की जाँच हो रही है…",
  "companyBackup.phase.preparing": "बैकअप का पूर्वावलोकन तैयार हो रहा है…",
  "companyBackup.phase.ready": "बैकअप का ट्रांसफ़र पूरा हुआ।",
} satisfies MessageTable;
