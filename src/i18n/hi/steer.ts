import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "मुझे स्क्रीन दिखाएँ",
  "steer.status": "काम कैसा चल रहा है?",
  "steer.pause": "इस कदम के बाद रुकें",
  "steer.screen.say": "मुझे दिखाएँ कि अभी स्क्रीन पर क्या है (स्क्रीनशॉट लें), फिर काम जारी रखें।",
  "steer.status.say": "एक पंक्ति में बताएँ कि काम कहाँ तक पहुँचा है, फिर जारी रखें।",
  "steer.pause.say": "जिस कदम पर हैं उसे पूरा करें, फिर रुकें: मुझे बताएँ कि आप कहाँ तक पहुँचे हैं और आगे बढ़ने से पहले मेरा इंतज़ार करें।",
} satisfies MessageTable;
