import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { activeBranch } from "./active-branch";

/** The bot's active branch, memoised because lists read it for every bot on each render. */
export const shownMessages: (bot: Bot) => readonly ChatMessage[] = memoizeByIdentity(activeBranch);
