import { Plus, Trash2 } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { IconToggle } from "../controls/choice-fields";
import { useTextDraft } from "../controls/use-text-draft";
import { ListHeading } from "../left/list-heading";
import { RowButton } from "../left/row-controls";

/**
 * The number of rows to render at a time. tokens.css may contain thousands of tokens, and each row has several
 * controls.
 */
const ROWS_PER_PAGE = 100;

interface ThemeListProps<Item> {
  readonly title: string;
  readonly addLabel: string;
  readonly onAdd: () => void;
  /** Additional content before the add button. */
  readonly action?: ReactNode;
  /** The form for a new item, while it is open. */
  readonly form?: ReactNode;
  readonly empty: ReactNode;
  readonly items: readonly Item[];
  readonly children: (item: Item) => ReactNode;
}

/** A list in the Theme tab, with a button to add an item. */
export function ThemeList<Item>({
  title,
  addLabel,
  onAdd,
  action,
  form,
  empty,
  items,
  children,
}: ThemeListProps<Item>) {
  const [count, setCount] = useState(ROWS_PER_PAGE);
  return (
    <section aria-label={title} className="border-t pb-2">
      <ListHeading title={title}>
        <div className="flex">
          {action}
          <IconToggle label={addLabel} icon={<Plus />} onClick={onAdd} />
        </div>
      </ListHeading>
      {form && <div className="px-3 pb-2">{form}</div>}
      {items.length === 0 && !form && <div className="px-4 pb-2">{empty}</div>}
      {items.slice(0, count).map((item) => children(item))}
      {items.length > count && (
        <Button variant="plain" className="mx-2 text-sm" onClick={() => setCount(count + ROWS_PER_PAGE)}>
          Show more
        </Button>
      )}
    </section>
  );
}

export const THEME_ROW = "group/row flex h-8 items-center gap-1 ps-3 pe-2 text-sm";
export const THEME_BADGE = "grid size-6 flex-none place-items-center rounded-sm bg-raised text-xs";

interface RowInputProps {
  readonly label: string;
  readonly value: string;
  readonly className?: string;
  /** Whether the input gets the focus when it appears, with its text selected. */
  readonly autoFocus?: boolean;
  readonly onFocus?: () => void;
  /** Receives the new text, which is never blank. */
  readonly onCommit: (text: string) => void;
}

/** An input that looks like plain text until it is hovered or focused. */
export function RowInput({ label, value, className, autoFocus, onFocus, onCommit }: RowInputProps) {
  const draft = useTextDraft(value, (text) => text && onCommit(text));
  const { ref } = draft;
  useEffect(() => {
    if (!autoFocus) return;
    ref.current?.focus();
    ref.current?.select();
  }, [autoFocus, ref]);
  return (
    <input
      aria-label={label}
      title={value}
      spellCheck={false}
      className={classNames(
        "h-6 w-0 flex-1 truncate rounded-xs px-1 outline-focus -outline-offset-1 hover:bg-raised focus:bg-raised focus:outline-2",
        className,
      )}
      onFocus={onFocus}
      {...draft}
    />
  );
}

interface RemoveButtonProps {
  readonly label: string;
  readonly title?: string;
  readonly onClick: () => void;
}

/** A button that is visible only while its row is hovered or focused. The row needs the class "group/row". */
export function RemoveButton({ label, title = label, onClick }: RemoveButtonProps) {
  return (
    <RowButton
      label={label}
      title={title}
      icon={Trash2}
      className="w-6 opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100"
      onClick={onClick}
    />
  );
}
