import { BotFace } from "@/ui/bot-face";
import type { BotRowData } from "./bot-row-data";

/** The avatar of a bot's row. It animates only while the bot is working, unread or playing a motion. */
export function RowFace({ row, size }: { readonly row: BotRowData; readonly size: number }) {
  const { bot, presence, expression, activity, isUnread, motion } = row;
  const isWorking = presence === "working";
  return (
    <BotFace
      bot={bot}
      presence={presence}
      state={expression}
      activity={activity}
      size={size}
      motion={motion?.kind ?? "none"}
      motionKey={motion?.nonce}
      animated={isWorking || isUnread || motion !== undefined}
      calm={!isWorking}
    />
  );
}
