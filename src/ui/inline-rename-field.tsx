import { Check, Pencil, X } from "lucide-react";
import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  type UIEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { BOT_FIELD_LIMITS } from "@/lib/bots/field-limits";
import { focusComposer } from "@/lib/drafts/focus-composer";
import { isImeComposing } from "@/lib/keyboard/composition";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { changedName } from "@/lib/names/changed-name";
import { isFocusLost } from "@/lib/overlays/focus";
import { classNames } from "./class-names";
import { isPressKey } from "./is-press-key";

export interface InlineRenameFieldProps {
  readonly value: string;
  /** Called only with a non-empty, changed name. */
  readonly onCommit: (name: string) => void;
  readonly onEditingChange?: (isEditing: boolean) => void;
  /** Starts editing with a pencil button instead of a double-click on the name. */
  readonly showEditButton?: boolean;
  /** Called when the name is clicked. Used only with `showEditButton`. */
  readonly onActivate?: () => void;
  readonly className?: string;
  readonly inputClassName?: string;
}

/** A name that can be edited in place. Enter or blur saves; Escape cancels. */
export function InlineRenameField({
  value,
  onCommit,
  onEditingChange,
  showEditButton = false,
  inputClassName,
  ...nameProps
}: InlineRenameFieldProps) {
  const [isEditing, setEditing] = useState(false);
  const starter = useRef<HTMLElement>(null);
  const isStartedByKeyboard = useRef(false);
  const returnsFocus = useRef(false);
  useLayoutEffect(() => {
    if (isEditing || !returnsFocus.current) return;
    returnsFocus.current = false;
    // If a click started the renaming, focus the message box, because the user's next words are a message. With the
    // focus on the pencil button, their first space would press it, and the words after it would replace the name.
    if (!isStartedByKeyboard.current && !hasPhoneKeyboard()) focusComposer();
    if (isFocusLost()) starter.current?.focus();
  }, [isEditing]);

  function startEditing(event: UIEvent) {
    event.preventDefault();
    event.stopPropagation(); // do not also activate the surrounding row
    isStartedByKeyboard.current = event.detail === 0;
    setEditing(true);
    onEditingChange?.(true);
  }
  function finishEditing(name: string | undefined, hadFocus: boolean) {
    returnsFocus.current = hadFocus;
    setEditing(false);
    onEditingChange?.(false);
    if (name !== undefined) onCommit(name);
  }

  if (isEditing) return <NameEditor value={value} className={inputClassName} onFinish={finishEditing} />;
  const Name = showEditButton ? NameWithPencil : NameToDoubleClick;
  return <Name value={value} starter={starter} onStart={startEditing} {...nameProps} />;
}

interface NameProps extends Pick<InlineRenameFieldProps, "value" | "onActivate" | "className"> {
  /** The element that starts editing. It regains focus after editing, unless the message box is focused. */
  readonly starter: RefObject<HTMLElement | null>;
  readonly onStart: (event: UIEvent) => void;
}

function NameToDoubleClick({ value, starter, onStart, className }: NameProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a single click must do nothing here, unlike on a <button>
    <span
      ref={starter}
      dir="auto"
      role="button"
      tabIndex={0}
      title={translate("rename.doubleClick")}
      aria-label={translate("rename.named", { name: value })}
      className={classNames("min-w-0 truncate rounded-xs", className)}
      onDoubleClick={onStart}
      onKeyDown={(event) => {
        if (isPressKey(event)) onStart(event);
      }}
    >
      {value}
    </span>
  );
}

function NameWithPencil({ value, starter, onStart, onActivate, className }: NameProps) {
  const pencil = (element: HTMLButtonElement | null) => {
    starter.current = element;
  };
  return (
    <span className="group inline-flex min-w-0 items-center gap-1">
      {onActivate ? (
        <button
          type="button"
          title={translate("chat.openProfile")}
          aria-label={translate("chat.openProfileAria", { name: value })}
          className={classNames("min-w-0 truncate rounded-xs", className)}
          onClick={onActivate}
        >
          {value}
        </button>
      ) : (
        <span className={classNames("min-w-0 truncate", className)}>{value}</span>
      )}
      <button
        ref={pencil}
        type="button"
        title={translate("rename.agent")}
        aria-label={translate("rename.named", { name: value })}
        className={classNames(
          SMALL_BUTTON,
          "opacity-0 focus-visible:opacity-100 group-hover:opacity-100 pointer-coarse:opacity-100",
        )}
        onClick={onStart}
      >
        <Pencil className="size-3.5" />
      </button>
    </span>
  );
}

export interface NameEditorProps {
  readonly value: string;
  /** Overrides the default accessible names. */
  readonly labels?: { readonly field?: string; readonly save?: string; readonly cancel?: string };
  readonly maxLength?: number;
  readonly className?: string;
  /** Called once, with the new name (undefined if cancelled or unchanged) and whether the editor still had focus. */
  readonly onFinish: (name: string | undefined, hadFocus: boolean) => void;
}

/** The editor without a trigger, for renaming that starts elsewhere, such as in a menu. It is open while mounted. */
export function NameEditor({
  value,
  labels = {},
  maxLength = BOT_FIELD_LIMITS.name,
  className,
  onFinish,
}: NameEditorProps) {
  const [before] = useState(value); // the initial value: the prop may change during editing
  const [typed, setTyped] = useState(value);
  const isFinished = useRef(false);

  function finishEditing(isSaved: boolean, hadFocus = true) {
    if (isFinished.current) return;
    isFinished.current = true;
    onFinish(isSaved ? changedName(before, typed) : undefined, hadFocus);
  }
  function handleKeyDown(event: KeyboardEvent) {
    const isSave = event.key === "Enter" && event.target instanceof HTMLInputElement;
    if ((!isSave && event.key !== "Escape") || isImeComposing(event.nativeEvent)) return;
    event.preventDefault();
    event.stopPropagation();
    finishEditing(isSave);
  }
  function handleBlur({ currentTarget, relatedTarget }: FocusEvent) {
    if (!currentTarget.contains(relatedTarget)) finishEditing(true, false);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: stops clicks from reaching the surrounding row
    <span
      className="inline-flex min-w-0 items-center gap-0.5"
      onClick={stopPropagation}
      onDoubleClick={stopPropagation}
      onKeyDown={handleKeyDown}
      onBlur={handleBlur}
    >
      <input
        // biome-ignore lint/a11y/noAutofocus: the user has just asked to edit the name
        autoFocus
        aria-label={labels.field ?? translate("rename.aria")}
        maxLength={maxLength}
        value={typed}
        className={classNames(
          "h-6 w-40 min-w-0 rounded-sm border border-control bg-card px-1.5 text-ink outline-focus -outline-offset-1 focus:outline-2 phone:h-9",
          className,
        )}
        onFocus={(event) => event.target.select()}
        onChange={(event) => setTyped(event.target.value)}
      />
      <button
        type="button"
        data-testid="rename-save"
        aria-label={labels.save ?? translate("common.save")}
        title={translate("common.save")}
        className={SMALL_BUTTON}
        onMouseDown={keepFocus}
        onClick={() => finishEditing(true)}
      >
        <Check className="size-3.5" />
      </button>
      <button
        type="button"
        data-testid="rename-cancel"
        aria-label={labels.cancel ?? translate("common.cancel")}
        title={translate("rename.cancelHint")}
        className={SMALL_BUTTON}
        onMouseDown={keepFocus}
        onClick={() => finishEditing(false)}
      >
        <X className="size-3.5" />
      </button>
    </span>
  );
}

const SMALL_BUTTON =
  "grid size-6 flex-none place-items-center rounded-sm text-ink-secondary transition hover:bg-raised hover:text-ink phone:size-9";

function stopPropagation(event: MouseEvent): void {
  event.stopPropagation();
}

/** Stops a button press from blurring the field, which would save. */
function keepFocus(event: MouseEvent): void {
  event.preventDefault();
}
