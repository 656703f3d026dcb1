import { Ellipsis } from "lucide-react";
import { type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { formatClockTime } from "@/lib/time/clock-time";
import { IconButton, useLongPress } from "@/ui";
import { classNames } from "@/ui/class-names";
import { MessageActionSheet } from "./message-action-sheet";
import type { ActedMessage } from "./use-message-actions";

export interface LongPressMessageProps {
  readonly acted: ActedMessage;
  readonly raw?: ReactNode;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A message in the phone layout: a tap toggles its timestamp and a long press opens its actions. */
export function LongPressMessage({ acted, raw, className, children }: LongPressMessageProps) {
  const [isSheetOpen, setSheetOpen] = useState(false);
  const [isTimeShown, setTimeShown] = useState(false);
  const { handlers, consumedClick } = useLongPress(() => {
    haptic("medium");
    setSheetOpen(true);
  });
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: keyboard users have the button below */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: keyboard users have the button below */}
      <div
        {...handlers}
        className={classNames("pointer-coarse:select-none", className)}
        onClick={() => consumedClick() || setTimeShown(!isTimeShown)}
      >
        {children}
      </div>
      {isTimeShown && <time className="px-1 text-ink-secondary text-xs">{formatClockTime(acted.message.at)}</time>}
      <IconButton
        icon={<Ellipsis />}
        label={translate("chat.messageActions")}
        className="sr-only! focus-visible:not-sr-only!"
        onClick={() => setSheetOpen(true)}
      />
      {isSheetOpen && <MessageActionSheet acted={acted} raw={raw} onClose={() => setSheetOpen(false)} />}
    </>
  );
}
