import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "वह थ्रेड अब यहाँ नहीं है।",
  "thread.goneShowing": "वह थ्रेड अब यहाँ नहीं है। उसकी जगह {name} दिखाया जा रहा है।",
  "thread.deletedElsewhere": "यह थ्रेड कहीं और से हटाया गया",
  "thread.unsentKept": "जो आपने नहीं भेजा था, वह अब संदेश बॉक्स में है।",
} satisfies MessageTable;
