import { isBuilt } from "@/lib/layout/built-screens";
import type { AppAction } from "@/store";

/** Asks what the new bot is to be; until there is a dialog for that, makes a blank one. */
export const NEW_BOT: AppAction = isBuilt("new-bot") ? { type: "toggleNewBot", open: true } : { type: "newBot" };
