import { focusItemForArrowKey } from "@/lib/overlays/menu-keys";
import { FileTypeIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ChunkedList } from "../parts/chunked-list";

export interface FileRow {
  readonly path: string;
  readonly name: string;
  readonly note: string;
  readonly isFolder?: boolean;
  /** Whether the note reports a change, which is shown in green. */
  readonly isChange?: boolean;
}

interface FileItemsProps {
  readonly rows: readonly FileRow[];
  readonly view: "list" | "icons";
  readonly noteHeading: string;
  readonly highlighted: string | undefined;
  readonly onHighlight: (path: string) => void;
  readonly onOpen: (row: FileRow) => void;
}

const COLUMNS = "grid grid-cols-[minmax(0,1fr)_9rem] items-center gap-3 px-3";

/** A click highlights an item; a double-click, Enter or Space opens it. */
export function FileItems({ rows, view, noteHeading, highlighted, onHighlight, onOpen }: FileItemsProps) {
  const items = rows.map((row) => (row.path === highlighted ? { ...row, isHighlighted: true } : row));
  const rowAt = (target: EventTarget) => {
    const path = target instanceof Element ? target.closest("button")?.value : undefined;
    return rows.find((row) => row.path === path);
  };
  return (
    <div className="flex size-full flex-col">
      {view === "list" && (
        <div className={`${COLUMNS} mx-2 h-7 flex-none border-b text-ink-secondary text-sm`}>
          <span>Name</span>
          <span>{noteHeading}</span>
        </div>
      )}
      <fieldset
        aria-label="Files"
        className={classNames(
          "min-h-0 min-w-0 flex-1 overflow-y-auto p-2",
          view === "icons" && "grid grid-cols-[repeat(auto-fill,minmax(96px,1fr))] content-start gap-1",
        )}
        onKeyDown={(event) => focusItemForArrowKey(event, "button")}
        onClick={({ target, detail }) => {
          const row = rowAt(target);
          // A click from the keyboard has no click count.
          if (row && (detail === 0 || detail === 2)) onOpen(row);
          else if (row) onHighlight(row.path);
        }}
      >
        <ChunkedList
          key={view}
          items={items}
          Row={view === "list" ? ListItem : IconItem}
          className={view === "list" ? "contain-content" : "contents"}
        />
      </fieldset>
    </div>
  );
}

interface ItemProps {
  readonly item: FileRow & { readonly isHighlighted?: boolean };
}

function ListItem({ item }: ItemProps) {
  const { name, note, isFolder, isChange, isHighlighted } = item;
  return (
    <button
      {...buttonProps(item)}
      className={classNames(
        `${COLUMNS} h-7 w-full rounded-sm text-left -outline-offset-2`,
        isHighlighted ? "bg-(--portal-selection) text-white **:text-white" : "even:bg-white/4",
      )}
    >
      <span className="flex items-center gap-2">
        <FileTypeIcon name={name} isFolder={isFolder} />
        <span className="truncate">{name}</span>
      </span>
      <span className={classNames("truncate", !isHighlighted && (isChange ? "text-success" : "text-ink-secondary"))}>
        {note}
      </span>
    </button>
  );
}

function IconItem({ item }: ItemProps) {
  const { name, isFolder, isHighlighted } = item;
  return (
    <button {...buttonProps(item)} className="flex flex-col items-center gap-1.5 rounded-md p-2 -outline-offset-2">
      <FileTypeIcon name={name} isFolder={isFolder} className="size-12 stroke-1" />
      <span
        className={classNames(
          "wrap-anywhere line-clamp-2 rounded-xs px-1",
          isHighlighted && "bg-(--portal-selection) text-white",
        )}
      >
        {name}
      </span>
    </button>
  );
}

function buttonProps({ path, name, isHighlighted }: ItemProps["item"]) {
  return { type: "button", value: path, title: `Double-click to open ${name}`, "aria-current": isHighlighted } as const;
}
