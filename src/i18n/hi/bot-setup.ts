import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "सेटअप के सुझाव",
  "botSetup.optional": "इस बॉट को अपने हिसाब से ढालने के वैकल्पिक तरीके। आप चैट अभी शुरू कर सकते हैं।",
  "botSetup.withBot": "बॉट के साथ सेट अप करें",
  "botSetup.help": "यह कुछ सवाल पूछता है और सेटअप में आपकी मदद करता है।",
} satisfies MessageTable;
