import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "{name} की प्रोफ़ाइल",
  "botProfile.looksAfter": "इनका ध्यान रखता है",
  "botProfile.newThread": "नया थ्रेड",
  "botProfile.responsibilities": "ज़िम्मेदारियाँ",
  "botProfile.responsibilitiesDetail": "लक्ष्य, शेड्यूल, इसे क्या जगाता है",
  "botProfile.kick": "अटकाव हटाएँ",
  "botProfile.kickDetail": "अटक गया? यह टर्न रोकें और फिर से कनेक्ट करें",
  "botProfile.allSettings": "सभी सेटिंग",
} satisfies MessageTable;
