import type { MessageTable } from "../en";

export const search = {
  "search.messages": "संदेश",
  "search.groups": "ग्रुप",
  "search.none": "“{query}” से कोई संदेश मेल नहीं खाता।",
  "search.noneLoaded": "अब तक लोड हुए थ्रेड में “{query}” से कोई संदेश मेल नहीं खाता। किसी पुराने थ्रेड में भी खोजने के लिए उसे खोलें।",
  "search.partial": "केवल अब तक लोड हुए थ्रेड में खोजा गया। किसी पुराने थ्रेड में भी खोजने के लिए उसे खोलें।",
  "search.failed": "खोज नहीं हो सकी: {reason}",
  "search.otherVersion": "दूसरा संस्करण",
  "search.palette": "कमांड पैलेट",
  "search.placeholder": "बॉट, ग्रुप, संदेश खोजें…",
  "search.empty": "अभी कोई बातचीत नहीं है",
  "search.nothing": "“{query}” से कोई बॉट, ग्रुप या लोड हुआ संदेश मेल नहीं खाता",
} satisfies MessageTable;
