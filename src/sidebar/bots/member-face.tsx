import { memo } from "react";
import { botPresence } from "@/lib/threads/thread-entries";
import { BotAvatar } from "@/mascot";
import { useDerived } from "../use-derived";
import { expressionOf, pictureOf } from "./bot-face";

/** One of several bots in a small place: its look alone tells how it is. */
export const MemberFace = memo(function MemberFace({ botId }: { readonly botId: string }) {
  const member = useDerived(({ bots, pendingQueued }) => {
    const bot = bots.find(({ id }) => id === botId);
    return bot && { bot: pictureOf(bot), expression: expressionOf(bot, botPresence(bot, pendingQueued)) };
  });
  if (!member) return null;
  return <BotAvatar bot={member.bot} size={20} label="" state={member.expression} animated={false} />;
});
