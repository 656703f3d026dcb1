import { Monitor } from "lucide-react";
import { useState } from "react";
import { startsTurn } from "@/lib/conversation/turn-reply";
import { useAvatarImage } from "@/lib/images/avatar-image";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { callStatusLabel } from "@/lib/tools/current-activity";

export interface ScreenPeekProps {
  /** The active branch, oldest message first. */
  readonly messages: readonly ChatMessage[];
  readonly deviceName?: string;
}

/** Shows the latest screenshot and step of a bot that works on another of the user's computers. */
export function ScreenPeek({ messages, deviceName }: ScreenPeekProps) {
  const { screen = "", step } = latestScreenStep(messages);
  const { src } = useAvatarImage(screen);
  const [isLarge, setLarge] = useState(false);
  const isShownLarge = isLarge && src !== undefined;
  const toggleSize = () => setLarge(!isLarge);
  return (
    <div className="mb-1 grid gap-2 rounded-md bg-inset p-2">
      <div className="flex items-center gap-2.5">
        <button
          type="button"
          aria-label={translate(isShownLarge ? "peek.smaller" : "peek.larger")}
          disabled={!src}
          onClick={toggleSize}
          className="grid h-10 w-16 flex-none place-items-center overflow-hidden rounded-xs bg-raised text-ink-secondary"
        >
          {src && !isShownLarge ? (
            <img src={src} alt={translate("peek.screenAlt")} className="size-full object-cover" />
          ) : (
            <Monitor />
          )}
        </button>
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{deviceName || translate("peek.computer")}</span>
          <span className="flex items-center gap-1.5 text-ink-secondary text-sm">
            <span className="size-1.5 flex-none animate-breathe rounded-full bg-working" />
            <span className="truncate">{step ?? translate("peek.working")}</span>
          </span>
        </span>
      </div>
      {isShownLarge && (
        <button type="button" aria-label={translate("peek.smaller")} onClick={toggleSize}>
          <img src={src} alt={translate("peek.screenAlt")} className="max-h-[50dvh] w-full rounded-sm object-contain" />
        </button>
      )}
    </div>
  );
}

/** The latest screenshot and step label since the user's last message (steering messages do not count). */
function latestScreenStep(messages: readonly ChatMessage[]): {
  readonly screen?: string;
  readonly step?: string;
} {
  const lastUserIndex = messages.findLastIndex(startsTurn);
  const tools = messages
    .slice(lastUserIndex + 1)
    .flatMap((message) => (message.kind === "activity" ? message.tool : []));
  const step = tools.findLast(({ spoken }) => spoken);
  return {
    screen: tools.findLast(({ screen }) => screen)?.screen,
    step: step && callStatusLabel(step),
  };
}
