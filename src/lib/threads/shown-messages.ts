import { onceForEach } from "@/lib/cache/once-for-each";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { activeBranch } from "./active-branch";

/** The messages that a bot's current thread shows, for lists that ask of all bots again and again. */
export const shownMessages: (bot: Bot) => readonly ChatMessage[] = onceForEach(activeBranch);
