import { BotFace } from "./bot-face";
import type { BotRowFacts } from "./bot-row-facts";

/** The face of a row: lively while something goes on with the bot. */
export function RowFace({ facts, size }: { readonly facts: BotRowFacts; readonly size: number }) {
  const { bot, presence, expression, isUnread, motion } = facts;
  const isWorking = presence === "working";
  return (
    <BotFace
      bot={bot}
      presence={presence}
      state={expression}
      size={size}
      motion={motion?.kind ?? "none"}
      motionKey={motion?.nonce}
      animated={isWorking || isUnread || motion !== undefined}
      calm={!isWorking}
    />
  );
}
