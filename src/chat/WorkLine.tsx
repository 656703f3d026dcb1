import { Square } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { currentActivityLabel } from "@/lib/tools/current-activity";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch } from "@/store";
import { Button } from "@/ui";

/** The live end of a thread: what the bot is at, and the way to stop it. */
export function WorkLine({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const isStarting = useAppStore(({ provisioning }) => provisioning[bot.threadId] ?? provisioning[bot.id] ?? false);
  if (!bot.busy && !isStarting) return null;
  const lastMessage = bot.messages.findLast(({ id }) => id === bot.activeLeafId);
  const stop = () => dispatch({ type: "interrupt", botId: bot.id, threadId: bot.threadId });
  return (
    <div className="-ml-0.5 flex items-center gap-3" aria-live="polite">
      <BotAvatar bot={bot} size={36} state="working" label="" />
      <p className="min-w-0 flex-1">
        <span className="block truncate font-medium">{translate("chat.workCard.working", { name: bot.name })}</span>
        <span className="shimmering block truncate text-sm">
          {isStarting ? translate("chat.provisioning") : currentActivityLabel(lastMessage)}
        </span>
      </p>
      {bot.busy && (
        <Button icon={<Square className="size-3" />} aria-label={translate("chat.stopTurn")} onClick={stop}>
          {translate("chat.stop")}
        </Button>
      )}
    </div>
  );
}
