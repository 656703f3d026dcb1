import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { classNames } from "@/ui/class-names";
import { useTextDraft } from "../controls/use-text-draft";

interface RenameInputProps {
  readonly label: string;
  readonly value: string;
  readonly onCommit: (text: string) => void;
  /** Called when renaming ends. `isFocusFree` is false if the user has moved the focus to another control. */
  readonly onClose: (isFocusFree: boolean) => void;
}

/** An input that replaces a row's name. Enter and losing the focus commit the name; Escape discards it. */
export function RenameInput({ label, value, onCommit, onClose }: RenameInputProps) {
  const draft = useTextDraft(value, onCommit);
  return (
    <input
      // biome-ignore lint/a11y/noAutofocus: the user has just asked to edit the name
      autoFocus
      aria-label={label}
      spellCheck={false}
      className="-ms-1 h-6 w-full min-w-0 rounded-xs bg-card px-1 font-normal outline-2 outline-focus -outline-offset-2"
      {...draft}
      onFocus={(event) => event.target.select()}
      onBlur={(event) => {
        draft.onBlur();
        onClose(event.relatedTarget === null);
      }}
      onKeyDown={(event) => {
        // Enter ends the editing and returns the focus to the row. It must not activate the row as well.
        if (event.key === "Enter") event.preventDefault();
        draft.onKeyDown(event);
      }}
      onClick={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
    />
  );
}

interface RowButtonProps extends Omit<ComponentProps<"button">, "onClick"> {
  readonly label: string;
  readonly icon: LucideIcon;
  readonly onClick: () => void;
}

/** A small button inside a row. Its clicks do not trigger the row's own action. */
export function RowButton({ label, icon: Icon, className, onClick, ...buttonProps }: RowButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      className={classNames(
        "grid h-6 flex-none place-items-center rounded-sm text-ink-secondary -outline-offset-2 hover:text-ink",
        className,
      )}
      onClick={(event) => {
        event.stopPropagation();
        onClick();
      }}
      onDoubleClick={(event) => event.stopPropagation()}
      {...buttonProps}
    >
      <Icon className="size-3.5" />
    </button>
  );
}
