import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "छोटा करें",
  "window.maximize": "बड़ा करें",
  "window.restore": "पहले जैसा करें",
  "window.close": "बंद करें",
  "window.mode.orvane": "आपके बॉट, थ्रेड और ग्रुप चैट",
  "window.mode.code": "इस कंप्यूटर पर कोडिंग एजेंट",
  "window.mode.design": "आर्टबोर्ड जिन्हें आपके एजेंट बदल सकते हैं",
  "window.mode.switch": "{names} के बीच बदलें",
  "window.mode.codeWaits": "Code में एक चैट आपका इंतज़ार कर रही है",
  "window.mode.codeNews": "Code की एक चैट में आपके लिए कुछ नया है",
} satisfies MessageTable;
