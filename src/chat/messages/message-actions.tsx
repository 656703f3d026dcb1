import { Ellipsis } from "lucide-react";
import { type FocusEvent, type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import { classNames } from "@/ui/class-names";

export interface MessageActionsProps {
  /** The toolbar of a user message is mirrored and expands to the left. */
  readonly side: "user" | "bot";
  readonly forceOpen?: boolean;
  /** Called only while the toolbar is expanded, because a thread has hundreds of messages. */
  readonly children: () => ReactNode;
}

/** A message's toolbar. It expands on hover, keyboard focus or click. */
export function MessageActions({ side, forceOpen = false, children }: MessageActionsProps) {
  const [isOpen, setOpen] = useState(false);
  const [isPointedAt, setPointedAt] = useState(false);
  const [hasFocus, setFocus] = useState(false);
  const isUnfolded = forceOpen || isOpen || isPointedAt || hasFocus;

  /** Collapsing by click also clears the hover state, because the pointer on the toolbar would keep it expanded. */
  function toggleMenu() {
    setOpen(!isOpen);
    if (isOpen) setPointedAt(false);
  }
  const handleBlur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) setFocus(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only tracks hover and focus of the buttons inside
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
      onBlur={handleBlur}
    >
      {/* Every message has this button. It is hidden by colour, not opacity, which keeps scrolling cheap. */}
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
        onClick={toggleMenu}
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
