import { Eye } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button, ElapsedTimer, PulseDots } from "@/ui";
import { classNames } from "@/ui/class-names";
import { returnFocusOnUnmount } from "../column/thread-focus";

const EXIT_MS = 280;

export interface WorkCardProps {
  readonly visible: boolean;
  readonly avatar: ReactNode;
  readonly name: string;
  /** Whether the turn has not begun, because the user is offline. */
  readonly isWaiting?: boolean;
  /** The bot's current activity. */
  readonly label: string;
  /** The turn's start time, in epoch milliseconds. */
  readonly since?: number | null;
  /** Uses a compact typing indicator. */
  readonly isPhone?: boolean;
  readonly onWatch?: () => void;
}

/** The status of a running turn: the bot, its activity and the elapsed time. Its Stop button is in the message box. */
export function WorkCard({ visible, ...card }: WorkCardProps) {
  const isMounted = useDelayedUnmount(visible);
  if (!isMounted) return null;
  return (
    <div
      className={classNames(
        "@container grid select-none transition-[grid-template-rows,opacity,margin] duration-280",
        visible ? "grid-rows-[1fr]" : "-mt-3.5 grid-rows-[0fr] opacity-0",
      )}
    >
      <div className="-mx-1 flex min-h-0 items-center gap-3 overflow-hidden pr-1 pl-0.5">
        {card.avatar}
        {/* Only the avatar stays during the fade-out: the status is stale. */}
        {visible && (card.isPhone ? <PhoneWork {...card} /> : <Work {...card} />)}
      </div>
    </div>
  );
}

type Card = Omit<WorkCardProps, "visible">;

function Work({ name, isWaiting, label, since, onWatch }: Card) {
  return (
    <div ref={returnFocusOnUnmount} className="flex min-w-0 flex-1 items-center gap-3">
      <div className="min-w-0 flex-1">
        <p dir="ltr" className="truncate">
          <span className="font-medium">{isWaiting ? name : translate("chat.workCard.working", { name })}</span>
          {since && <ElapsedTimer since={since} className="ml-2 text-ink-secondary" />}
        </p>
        <p aria-live="polite" className="truncate text-ink-secondary text-sm">
          {label}
        </p>
      </div>
      {onWatch && (
        <Button
          variant="plain"
          icon={<Eye />}
          aria-label={translate("chat.workCard.watch")}
          onMouseDown={(event) => event.preventDefault()} // keeps the focus in the message box, to steer the bot
          onClick={onWatch}
        >
          <span className="@max-sm:hidden">{translate("chat.workCard.watch")}</span>
        </Button>
      )}
    </div>
  );
}

function PhoneWork({ label, since }: Card) {
  return (
    <p className="flex min-w-0 items-center gap-2 rounded-xl bg-card px-3.5 py-2.25 text-lg inset-ring inset-ring-hairline">
      <PulseDots className="text-accent-text" />
      <span aria-live="polite" className="truncate">
        {label}
      </span>
      {since && <ElapsedTimer since={since} className="text-ink-secondary" />}
    </p>
  );
}

/** Stays true after `isVisible` turns false, until the exit transition has ended. */
function useDelayedUnmount(isVisible: boolean): boolean {
  const [isMounted, setMounted] = useState(isVisible);
  if (isVisible && !isMounted) setMounted(true);
  useEffect(() => {
    if (isVisible) return undefined;
    const timer = setTimeout(() => setMounted(false), EXIT_MS);
    return () => clearTimeout(timer);
  }, [isVisible]);
  return isMounted;
}
