import { Ellipsis } from "lucide-react";
import { type FocusEvent, type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";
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
      className={classNames("flex flex-none items-center", side === "user" && "flex-row-reverse")}
      onPointerEnter={({ pointerType }) => setPointedAt(pointerType === "mouse")}
      onPointerLeave={() => setPointedAt(false)}
      onFocus={({ target }) => target.matches(":focus-visible") && setFocus(true)}
      onBlur={leave}
    >
      <IconButton
        icon={<Ellipsis />}
        label={translate("chat.messageActions")}
        aria-expanded={isUnfolded}
        className={classNames(
          "pointer-coarse:opacity-45 pointer-fine:opacity-0 transition focus-visible:opacity-100 group-hover/row:opacity-100",
          isUnfolded && "opacity-100!",
        )}
        onClick={toggle}
      />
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
