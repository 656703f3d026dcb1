import type { MessageTable } from "../en";

export const ruleNote = {
  "ruleNote.undoBusy": "पहले यह टर्न पूरा होने दें",
  "ruleNote.undoHint": "बॉट से इसे पहले जैसा करने को कहें",
  "ruleNote.undoSent": "पूर्ववत करने को कहा गया",
  "ruleNote.refused": "आपने मना किया, इसलिए {name} यहीं रुक गया",
  "ruleNote.blocked": "आपके नियमों ने रोका: {action} — {name} यहीं रुक गया",
  "ruleNote.carryOn": "किसी और तरीके से आगे बढ़ने के लिए संदेश भेजें।",
  "ruleNote.modelGone": "{model} यहाँ नहीं चल सका, इसलिए यह थ्रेड फिर से {name} के मॉडल पर है",
  "ruleNote.sendAgain": "आगे बढ़ने के लिए अपना संदेश फिर से भेजें।",
  "ruleNote.action.delete": "कुछ मिटाना",
  "ruleNote.action.send": "कुछ भेजना",
  "ruleNote.action.run": "कमांड चलाना",
  "ruleNote.action.computer": "आपका कंप्यूटर इस्तेमाल करना",
  "ruleNote.action.self": "अपना सेटअप बदलना",
  "ruleNote.action.edit": "फ़ाइल बदलना",
  "ruleNote.action.web": "वेब पेज खोलना",
} satisfies MessageTable;
