import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "सामान्य सहायक",
  "starterBots.assistant.description": "सवालों के जवाब देता है, टेक्स्ट का मसौदा बनाता है और जो भी काम आप दें, संभालता है।",
  "starterBots.inbox.title": "ईमेल की छँटाई",
  "starterBots.inbox.description":
    "आपका इनबॉक्स पढ़ता है, जिसमें आपकी ज़रूरत है उसे चिह्नित करता है और जवाबों के मसौदे मंज़ूरी के लिए तैयार करता है।",
  "starterBots.research.title": "शोधकर्ता",
  "starterBots.research.description": "वेब और आपकी फ़ाइलें खंगालता है और स्रोतों के साथ एक संक्षिप्त रिपोर्ट लाता है।",
  "starterBots.coder.title": "कोडिंग साथी",
  "starterBots.coder.description": "प्रोजेक्ट फ़ोल्डर में काम करता है: पढ़ता है, संपादित करता है, टेस्ट चलाता है और बदलाव समझाता है।",
  "starterBots.community.title": "कम्युनिटी मॉनिटर",
  "starterBots.community.description": "Discord, Slack या फ़ोरम पर नज़र रखता है और ज़रूरी बातें शेड्यूल पर बताता है।",
  "starterBots.ops.title": "ऑपरेशन",
  "starterBots.ops.description": "कैलेंडर, काम और फ़ॉलो-अप को आगे बढ़ाता रहता है; कुछ छूटने से पहले आपको याद दिलाता है।",
} satisfies MessageTable;
