import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "वह थ्रेड अब यहाँ नहीं है।",
  "thread.goneShowing": "वह थ्रेड अब यहाँ नहीं है। उसकी जगह {name} दिखाया जा रहा है।",
} satisfies MessageTable;
