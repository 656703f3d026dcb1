import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "शुरू करने के लिए एक AI इंजन इंस्टॉल करें",
  "noEngines.intro":
    "{app} के साथ अपना कोई मॉडल नहीं आता — आपके बॉट इस कंप्यूटर पर इंस्टॉल किए गए AI CLI पर, आपके मौजूदा लॉगिन से चलते हैं। इनमें से कोई भी एक सेट अप करें और आपके बॉट काम करने लगेंगे।",
} satisfies MessageTable;
