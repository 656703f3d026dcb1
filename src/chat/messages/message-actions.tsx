import { Ellipsis } from "lucide-react";
import { type FocusEvent, type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import { classNames } from "@/ui/class-names";

export interface MessageActionsProps {
  /** The person's messages have theirs on the left, the other way round. */
  readonly side: "user" | "bot";
  readonly forceOpen?: boolean;
  /** Drawn only while they are seen: a thread has hundreds of messages. */
  readonly children: () => ReactNode;
}

/** What can be done with a message: it unfolds under the pointer, with the keyboard, or by a press. */
export function MessageActions({ side, forceOpen = false, children }: MessageActionsProps) {
  const [isOpen, setOpen] = useState(false);
  const [isPointedAt, setPointedAt] = useState(false);
  const [hasFocus, setFocus] = useState(false);
  const isUnfolded = forceOpen || isOpen || isPointedAt || hasFocus;

  /** Folded by a press, it stays so under a resting pointer. */
  function toggle() {
    setOpen(!isOpen);
    if (isOpen) setPointedAt(false);
  }
  const leave = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) setFocus(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches the buttons inside
    <div
      data-actions=""
      aria-live="off"
      className={classNames(
        "flex flex-none items-center [&_button]:-outline-offset-2",
        side === "user" && "flex-row-reverse",
      )}
      onPointerEnter={({ pointerType }) => setPointedAt(pointerType === "mouse")}
      onPointerLeave={() => setPointedAt(false)}
      onFocus={({ target }) => target.matches(":focus-visible") && setFocus(true)}
      onBlur={leave}
    >
      {/* Every message has one: it is hidden by its colour, which costs the browser nothing as the thread moves. */}
      <button
        type="button"
        aria-label={translate("chat.messageActions")}
        aria-expanded={isUnfolded}
        className={classNames(
          "grid size-control flex-none place-items-center rounded-sm focus-visible:text-ink-secondary",
          isUnfolded
            ? "text-ink-secondary"
            : "text-transparent group-hover/row:text-ink-secondary pointer-coarse:text-ink-tertiary",
        )}
        onClick={toggle}
      >
        <Ellipsis />
      </button>
      {isUnfolded && (
        <div
          className={classNames(
            "flex items-center transition-[opacity,translate] duration-fold starting:opacity-0",
            side === "user" ? "flex-row-reverse starting:translate-x-2" : "starting:-translate-x-2",
          )}
        >
          {children()}
        </div>
      )}
    </div>
  );
}
