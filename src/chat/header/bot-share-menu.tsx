import { ShareMenu } from "../sharing/share-menu";
import type { ThreadToolsProps } from "./thread-tools-props";

/** The share menu of the bot's open thread. A bot without a thread has nothing to compact or share yet. */
export function BotShareMenu({ bot, transcript, threadKey }: ThreadToolsProps) {
  const { id: botId, threadId, name, hasMore } = bot;
  const share = threadId ? { botId, threadId } : undefined;
  const content = { title: name, botName: name, messages: transcript, share };
  return <ShareMenu key={threadKey} partialThreadId={hasMore ? threadId : undefined} {...content} />;
}
