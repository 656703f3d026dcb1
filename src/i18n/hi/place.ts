import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "क्लाउड कंप्यूटर",
  "place.vm": "लोकल VM",
  "place.local": "यह कंप्यूटर",
  "place.browser": "ब्राउज़र",
  "place.auto": "ऑटो",
  "place.off": "बंद",
  "place.chipTitle": "यह थ्रेड कहाँ काम करता है",
  "place.chipAria": "यह थ्रेड यहाँ काम करता है: {place}",
  "place.pinnedHere": "इस थ्रेड के लिए तय",
  "place.fromBot": "बॉट से तय",
  "place.live": "अभी उपयोग में",
  "place.busy": "मौजूदा टर्न के पूरा होने का इंतज़ार करें, फिर इसे बदलें।",
  "place.offHint": "बॉट बिना कंप्यूटर के काम करता है। इसे उसकी सेटिंग में बदलें।",
  "place.followBot": "बॉट जैसा ही",
  "place.followBotDetail": "बॉट की अपनी सेटिंग इस्तेमाल करें, अभी {place}",
  "place.unavailable": "अभी सेट अप नहीं है",
  "place.pinnedNote": "इस बातचीत के लिए तय जगह: {place}। इसे संदेश बॉक्स से बदलें।",
} satisfies MessageTable;
