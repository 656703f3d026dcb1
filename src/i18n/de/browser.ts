import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled":
    "Den eingebauten Browser gibt es auf Orvane noch nicht — dein Bot nutzt das Web von seinem eigenen Cloud-Computer aus.",
  "browser.noEngine": "Dieser Server hat keine Browser-Engine.",
} satisfies MessageTable;
