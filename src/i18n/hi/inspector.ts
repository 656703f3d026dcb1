import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "इंस्पेक्टर के व्यू",
  "inspector.run.title": "रन लॉग",
  "inspector.run.hint": "इस बातचीत की दर्ज गतिविधि। कमांड छोटे किए जा सकते हैं; दर्ज तकनीकी विवरण Events और Raw में हैं।",
  "inspector.run.copy": "संवेदनशील जानकारी छिपाकर रन लॉग कॉपी करें",
  "inspector.run.copied": "कॉपी हो गया। शेयर करने से पहले लॉग देख लें; हो सकता है कि हर गोपनीय चीज़ न छिपी हो।",
  "inspector.run.copyFailed": "लॉग कॉपी नहीं हो सका। खुद कॉपी करने के लिए टेक्स्ट चुनें।",
  "inspector.run.recent": "दिख रही सबसे नई प्रविष्टियाँ: {count}।",
  "inspector.run.empty": "इस बातचीत में अभी कोई गतिविधि दर्ज नहीं है।",
  "inspector.run.running": "जारी है",
  "inspector.run.complete": "पूरा हुआ",
  "inspector.run.failed": "विफल",
  "inspector.run.observed": "दर्ज हुआ",
  "inspector.run.userInput": "यूज़र का इनपुट",
  "inspector.run.screen": "स्क्रीन देखी गई",
  "inspector.run.response": "जवाब दर्ज हुआ",
} satisfies MessageTable;
