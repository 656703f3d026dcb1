import type { MessageTable } from "../en";

export const note = {
  "note.title": "टिप्पणी जोड़ें",
  "note.placeholder": "बॉट के लिए आपकी टिप्पणी…",
  "note.hint": "जोड़ने के लिए Ctrl+Enter",
  "note.cancel": "रद्द करें",
  "note.add": "जोड़ें",
  "note.comment": "टिप्पणी",
  "note.sourceReply": "{name} का जवाब, {time}",
  "note.sourceReplyNoTime": "{name} का जवाब",
  "note.region": "किसी हिस्से पर टिप्पणी करें",
  "note.regionHint": "जिस पर टिप्पणी करनी है, उसके चारों ओर खींचकर बॉक्स बनाएँ",
  "note.regionFailed": "स्नैपशॉट सहेजा नहीं जा सका",
} satisfies MessageTable;
