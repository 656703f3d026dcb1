import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed": "आपका बॉट बन गया, पर उसका प्रीसेट पूरा लागू नहीं हो सका। सेटिंग में उसके निर्देश देखें: {error}",
  "newBot.intro": "किसी काम से शुरू करें या बिल्कुल शून्य से। बाद में आप सब कुछ बदल सकते हैं।",
  "newBot.blank": "खाली बॉट",
  "newBot.blankDescription": "पहले से कोई निर्देश नहीं। इसकी भूमिका तय करने के लिए इसे /setup भेजें।",
} satisfies MessageTable;
